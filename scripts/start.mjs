// `npm start`: installs what is missing, builds what is stale and opens the application.

import { setUp } from "./set-up.mjs";

await setUp();
// npm changes into the project's folder, but paths are meant from where it was called.
if (process.env.INIT_CWD) process.chdir(process.env.INIT_CWD);
endWithParent();
await import("../build/main/index.js");

/**
 * npm hands the signal to end only to the shell between us. All that we see of it is that our parent has gone. Looking for it
 * more often would take as much of the processor as all else that an idle editor does.
 */
function endWithParent() {
  if (process.env.npm_lifecycle_event !== "start") return;
  // When the application starts itself again, it outlives its parent.
  delete process.env.npm_lifecycle_event;
  const parent = process.ppid;
  const timer = setInterval(() => {
    if (process.ppid === parent) return;
    clearInterval(timer);
    process.kill(process.pid, "SIGTERM");
  }, 5000);
}
