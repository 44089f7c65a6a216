import { createHash } from "node:crypto";
import fs from "node:fs";
import net from "node:net";
import os from "node:os";
import path from "node:path";
import { FILE_PREFIX } from "#distribution/product.ts";

/** Longest path that a socket may have on every system. */
const LONGEST_SOCKET_PATH = 100;
/** An instance that ends lets the browser write its storage first. */
const PATIENCE = 20_000;
const CLAIM_PATIENCE = 2000;

/** Takes over a command line. False while the instance is ending: the other one then waits for its turn. */
type TakeOver = (argv: string[], cwd: string) => boolean;

/**
 * One instance per data folder. The first one listens on a local socket; a later one sends its command line there.
 * Resolves to the function that frees the lock, or null when another instance has taken the command line over.
 */
export async function lockInstance(
  dataFolder: string,
  argv: string[],
  cwd: string,
  takeOver: TakeOver,
): Promise<(() => void) | null> {
  const address = socketAddress(dataFolder);
  const claim = `${address}.claim`;
  let isClaimed = false;
  const start = performance.now();
  try {
    while (performance.now() - start < PATIENCE) {
      const server = await listen(address, takeOver);
      if (server) return () => server.close();
      const answer = await handOver(address, { argv, cwd });
      if (answer === "taken") return null;
      // The socket of an instance that crashed. Only one start removes it, and asks once more before: of several at the
      // same time, the second would else remove that of the first.
      if (answer !== "ending" && process.platform !== "win32") {
        if (isClaimed) fs.rmSync(address, { force: true });
        isClaimed ||= takeClaim(claim);
        if (isClaimed) continue;
        // Whoever has it needs no time at all, unless he was killed.
        if (performance.now() - start > CLAIM_PATIENCE) fs.rmSync(claim, { force: true });
      }
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
    throw new Error(`The instance lock ${address} is neither free nor answered`);
  } finally {
    if (isClaimed) fs.rmSync(claim, { force: true });
  }
}

/** False when another start has it. */
function takeClaim(claim: string): boolean {
  try {
    fs.closeSync(fs.openSync(claim, "wx"));
    return true;
  } catch (error) {
    // Where nothing can be written, there is none to take either.
    return (error as NodeJS.ErrnoException).code !== "EEXIST";
  }
}

function socketAddress(dataFolder: string): string {
  const name = createHash("sha256").update(path.resolve(dataFolder)).digest("hex").slice(0, 24);
  if (process.platform === "win32") return `\\\\.\\pipe\\${FILE_PREFIX}-desktop-${name}`;
  const usual = path.join(path.resolve(dataFolder), "instance.sock");
  if (Buffer.byteLength(usual) <= LONGEST_SOCKET_PATH) return usual;
  const folder = path.join(os.tmpdir(), `${FILE_PREFIX}-desktop-${process.getuid?.()}`);
  fs.mkdirSync(folder, { recursive: true, mode: 0o700 });
  const { uid, mode } = fs.lstatSync(folder);
  // Somebody else's folder could hand the command line to them.
  if (uid !== process.getuid?.() || (mode & 0o077) !== 0) throw new Error(`${folder} belongs to somebody else`);
  return path.join(folder, `${name}.sock`);
}

function listen(address: string, takeOver: TakeOver): Promise<net.Server | null> {
  const server = net.createServer({ allowHalfOpen: true }, (socket) => {
    let text = "";
    socket.setEncoding("utf8").on("data", (part) => {
      text += part;
    });
    socket.on("error", () => socket.destroy());
    socket.on("end", () => {
      try {
        const { argv, cwd } = JSON.parse(text);
        if (!Array.isArray(argv) || typeof cwd !== "string") throw new Error("Not a command line");
        socket.end(takeOver(argv.map(String), cwd) ? "taken" : "ending");
      } catch {
        socket.destroy();
      }
    });
  });
  return new Promise((resolve, reject) => {
    server.once("error", (error: NodeJS.ErrnoException) => {
      if (error.code === "EADDRINUSE") resolve(null);
      else reject(error);
    });
    server.listen(address, () => resolve(server));
  });
}

/** The answer of the running instance; the empty text when there is none. */
function handOver(address: string, message: object): Promise<string> {
  return new Promise((resolve) => {
    let answer = "";
    const socket = net.connect({ path: address, allowHalfOpen: true }, () => socket.end(JSON.stringify(message)));
    socket.setEncoding("utf8").on("data", (part) => {
      answer += part;
    });
    socket.on("error", () => resolve(""));
    socket.on("close", () => resolve(answer));
  });
}
