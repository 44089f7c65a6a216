// @bench page
export { default } from "./scripts.bench.ts";
