// `npm start`: installs what is missing, builds what is stale and opens the application.

import { spawn } from "node:child_process";
import path from "node:path";
import { setUp } from "./set-up.mjs";

await setUp();
const main = path.join(import.meta.dirname, "../build/main/index.js");
// npm changes into the project's folder, but paths are meant from where it was called.
const cwd = process.env.INIT_CWD ?? process.cwd();
const application = spawn(process.execPath, [main, ...process.argv.slice(2)], { cwd, stdio: "inherit" });
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, () => application.kill(signal));
application.on("exit", (code) => process.exit(code ?? 1));
