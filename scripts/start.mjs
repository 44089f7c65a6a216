// `npm start`: installs what is missing, builds what is stale and opens the application.

import { setUp } from "./set-up.mjs";

await setUp();
// npm changes into the project's folder, but paths are meant from where it was called.
if (process.env.INIT_CWD) process.chdir(process.env.INIT_CWD);
await import("../build/main/index.js");
