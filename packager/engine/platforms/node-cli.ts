/*
 * Turns a project into a small Node package that runs in a terminal. `addNodeCLI` writes the
 * project, the custom code it may run and its extension scripts as constants, and puts the fixed
 * program text behind them. It adds the runtime as a separate script, a manifest from which `pkg`
 * can build an executable, and a readme. Once started, the program loads the project into a
 * virtual machine, prints what is said, answers questions from standard input, and ends when no
 * script is running any more.
 */
import { toBase64 } from "#runtime/util/base64.ts";
import type { PackageFiles } from "./files.ts";
import type { PlatformJob } from "./index.ts";

/**
 * The keys are the targets that a job can name here, the values are what `pkg` expects in its list
 * of targets.
 */
const builds: Readonly<Record<string, string>> = {
  "node-cli-win64": "node18-win-x64",
  "node-cli-mac": "node18-macos-x64",
  "node-cli-linux64": "node18-linux-x64",
};

/**
 * This is a template, so a backslash or a dollar sign before a brace would be taken here and not
 * reach the program. The text uses `project`, `allowedCode` and `extensionScripts` without
 * declaring them. A line is handed over only while a question is open: with `Ada` and `7` unread,
 * `Name?` takes `Ada`; if `Age?` arrives during that handover, it waits two steps before it takes
 * `7`. The interval ends the program once only monitor threads are left, and closes the input,
 * which could otherwise keep Node alive.
 */
const mainText = `
const readline = require("readline");
const { VirtualMachine } = require("./zorbel-vm.js");

const lines = readline.createInterface({ input: process.stdin, output: process.stdout, terminal: process.stdin.isTTY });
// Otherwise Ctrl+C would only end the input.
lines.on("SIGINT", () => process.exit(130));

const words = process.argv.slice(2);
const args = {};
while (words.length > 0) {
  const word = words.shift();
  if (!word.startsWith("--")) continue;
  const hasValue = words.length > 0 && !words[0].startsWith("--");
  args[word.slice(2)] = hasValue ? words.shift() : true;
}

globalThis.cli = {
  log: (...values) => console.log(...values),
  error: (...values) => console.error("[CLI ERROR]", ...values),
  warn: (...values) => console.warn("[CLI WARNING]", ...values),
  info: (...values) => console.info("[CLI INFO]", ...values),
  exit(code = 0) {
    console.log("[CLI] Exiting with code:", code);
    process.exit(code);
  },
  getArgs: () => args,
  getArg: (key) => (Object.hasOwn(args, key) ? args[key] : undefined),
};

async function run() {
  const vm = new VirtualMachine();
  const { runtime } = vm;
  runtime.on("SAY", (_target, _kind, text) => console.log(text));

  // Lines that come before a question wait for it.
  const unread = [];
  let isAsked = false;
  let isAnswering = false;
  let hasEnded = false;
  const answer = () => {
    if (!isAsked) return;
    if (unread.length > 0) {
      isAsked = false;
      isAnswering = true;
      runtime.emit("ANSWER", unread.shift());
      isAnswering = false;
    } else if (hasEnded) {
      cli.error("The project asks a question, but the input has ended.");
      cli.exit(1);
    }
  };
  lines.on("line", (line) => {
    unread.push(line);
    answer();
  });
  lines.on("close", () => {
    hasEnded = true;
    answer();
  });
  let asking;
  runtime.on("QUESTION", (question) => {
    clearTimeout(asking);
    isAsked = false;
    if (question === null) return;
    if (question) console.log(question);
    // Another script may have had to wait for its turn. The one before reads its answer in the next frame.
    const delay = isAnswering ? 2 * runtime.currentStepTime : 0;
    asking = setTimeout(() => {
      isAsked = true;
      answer();
    }, delay);
  });

  // As in packaged pages, what the project brings may do all that the program may.
  Object.assign(vm.securityManager, {
    getSandboxMode: () => "unsandboxed",
    canFetch: () => true,
    canRunCustomCode: (code) => allowedCode.includes(code),
  });
  for (const [url, source] of Object.entries(extensionScripts)) vm.extensionManager.ownScripts.set(url, source);

  vm.setCompilerOptions({ enabled: true, warpTimer: false });
  await vm.loadProject(Buffer.from(project, "base64"));
  vm.start();
  vm.greenFlag();
  const timer = setInterval(() => {
    if (runtime.threads.some((thread) => !thread.updateMonitor)) return;
    clearInterval(timer);
    vm.stopAll();
    vm.quit();
    lines.close();
  }, 100);
}

const fail = (error) => {
  cli.error("Execution failed:", error);
  cli.exit(1);
};
// What extensions leave running may fail later. Node would print whole lines of code before the error.
process.on("uncaughtException", fail);
run().catch(fail);
`;

/**
 * The build command and the `cli` functions listed here repeat what the manifest and the main
 * script define, so a change there has to be made here too.
 */
const readme = (name: string): string => `${name} - Zorbel CLI Application

Usage:
  ${name} [options]

Options:
  --arg value    Pass arguments to the application
  --flag         Enable a flag

CLI API:
  cli.log(message)        - Output text to console
  cli.error(message)      - Output error to console
  cli.warn(message)       - Output warning to console
  cli.info(message)       - Output info to console
  cli.exit(code)          - Exit the application
  cli.getArgs()            - Get all command line arguments
  cli.getArg(key)         - Get specific command line argument

Example:
  ${name} --mode test --verbose

Important Notes:
- The ZB3 project is embedded in the executable, no external files needed
- After running 'npm run build', the executable will be created in the same folder
- Simply run the executable to start your project
`;

/** A program for the command line. It brings its runtime along, so that Node alone runs it. */
export async function addNodeCLI(job: PlatformJob): Promise<PackageFiles> {
  const { allowedCode, extensions, fetchScript, options, project } = job;
  const { packageName: name, version } = options.app;
  // `npm run build` calls `pkg .`, which reads this same manifest: `bin` tells it where to start,
  // and `pkg.targets` what to build for. For `node-cli-mac` that is `node18-macos-x64`.
  const manifest = {
    name,
    version,
    description: `${name} - Zorbel CLI Application`,
    main: "main.js",
    bin: { [name]: "main.js" },
    scripts: { build: "pkg ." },
    dependencies: { pkg: "^5.8.1" },
    pkg: { targets: [builds[options.target]] },
  };
  // Base64 has neither quotes nor backslashes, so it fits between plain quotes, while the other
  // two values need `JSON.stringify` to become valid literals. The main script starts running at
  // its end, so these constants have to stand before it.
  const content = `const project = "${toBase64(project.arrayBuffer)}";
const allowedCode = ${JSON.stringify(allowedCode)};
const extensionScripts = ${JSON.stringify(extensions.scripts)};
`;
  // The `#!` line counts only as the very first characters of a file, hence its place before the
  // constants. The main script requires `./zorbel-vm.js`, so that name and the shared folder must
  // stay as they are.
  return new Map([
    ["package.json", JSON.stringify(manifest, null, 2)],
    ["main.js", `#!/usr/bin/env node\n${content}${mainText}`],
    ["zorbel-vm.js", await fetchScript("zorbel-vm")],
    ["README.txt", readme(name)],
  ]);
}
