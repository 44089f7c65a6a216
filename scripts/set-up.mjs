// What `npm start` and `npm test` need before their own work: the packages, a browser and a fresh build.
// Everything here runs before node_modules exists, so it uses Node.js alone until then.

import { spawn, spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import fs from "node:fs";
import path from "node:path";

export const root = path.dirname(import.meta.dirname);

export async function setUp() {
  installPackages();
  const { buildStale } = await import("./build.mjs");
  await buildStale();
  return findOrInstallBrowser();
}

/** Runs a program, one of the installed packages too, with its output shown; nothing may ask for input. */
export function run(program, args, env = {}) {
  const { status, error } = spawnSync(program, args, startOptions("inherit", env));
  if (error) console.error(`${program}: ${error.message}`);
  return status ?? 1;
}

/** Runs a program beside others. Resolves to its exit code and to all that it has written. */
export function runBeside(program, args, env = {}) {
  const child = spawn(program, args, startOptions("pipe", env));
  const stop = () => child.kill();
  process.once("exit", stop);
  let output = "";
  for (const stream of [child.stdout, child.stderr]) {
    stream.setEncoding("utf8").on("data", (text) => {
      output += text;
    });
  }
  return new Promise((resolve) => {
    const end = (status, message = "") => {
      process.off("exit", stop);
      resolve({ status: status ?? 1, output: output + message });
    };
    child.once("error", (error) => end(1, `${program}: ${error.message}\n`));
    child.once("close", (status) => end(status));
  });
}

function startOptions(output, env) {
  return {
    cwd: root,
    stdio: ["ignore", output, output],
    env: {
      ...process.env,
      PATH: [path.join(root, "node_modules/.bin"), process.env.PATH].join(path.delimiter),
      ...env,
    },
    // There, the programs of packages are command files.
    shell: process.platform === "win32",
  };
}

/** Installs again only after the lock file has changed. */
function installPackages() {
  const stamp = path.join(root, "node_modules/.installed");
  const wanted = createHash("md5")
    .update(fs.readFileSync(path.join(root, "package-lock.json")))
    .digest("hex");
  if (fs.existsSync(stamp) && fs.readFileSync(stamp, "utf8") === wanted) return;
  // A tree that `npm install` has just written is as good.
  const ownLock = path.join(root, "node_modules/.package-lock.json");
  const isCurrent =
    fs.existsSync(ownLock) && fs.statSync(ownLock).mtimeMs >= fs.statSync(path.join(root, "package-lock.json")).mtimeMs;
  if (!isCurrent) {
    console.log("Installing the packages ...");
    if (run("npm", ["ci", "--no-audit", "--no-fund"]) !== 0) fail("The packages could not be installed.");
  }
  fs.writeFileSync(stamp, wanted);
}

async function findOrInstallBrowser() {
  const { findBrowser } = await import("../build/main/find-browser.js");
  const found = findBrowser();
  if (found) return found;
  const mayInstall = process.platform === "linux" && process.getuid() === 0 && fs.existsSync("/usr/bin/apt-get");
  if (mayInstall) {
    console.log("Installing a browser ...");
    const quiet = { DEBIAN_FRONTEND: "noninteractive" };
    run("apt-get", ["update", "-q"], quiet);
    run("apt-get", ["install", "-y", "-q", "--no-install-recommends", "chromium"], quiet);
  }
  return (
    findBrowser() ?? fail("Install Chromium, Google Chrome or Microsoft Edge, or name such a browser in PQ_BROWSER.")
  );
}

function fail(message) {
  console.error(message);
  process.exit(1);
}
