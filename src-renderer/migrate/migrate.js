/*
 * Runs the named migration step and reports null or its error.
 */
import "./page.js";
import { steps } from "./steps.js";

const host = window.pqHost;
const { name } = await host.getStep();
try {
  await steps[name]();
  await host.finished(null);
} catch (error) {
  await host.finished(String(error));
}
