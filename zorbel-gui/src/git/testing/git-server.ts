/*
 * Puts git's own HTTP backend behind a small Node server on the loopback address, so that tests
 * can fetch from and push to a real repository. A request is first checked for its user, then for
 * the faults that a test has asked for, and is otherwise handed to a `git http-backend` process
 * whose whole output becomes the answer. Tests steer this by setting fields on the returned
 * object, which are read anew for each request; `empty` resets them along with the repository.
 * `stop` has to be called at the end, since it closes the server and removes the temporary folder.
 */
import { execFileSync, spawn, spawnSync } from "node:child_process";
import fs from "node:fs";
import http from "node:http";
import type { AddressInfo } from "node:net";
import os from "node:os";
import path from "node:path";

/** Whether this machine has git with its server. Tests that need it are left out elsewhere. */
export const hasGit = (() => {
  // Where git is not installed this does not throw: the status is null, and the check of it below
  // comes before `stdout` is touched.
  const found = spawnSync("git", ["--exec-path"], { encoding: "utf8" });
  const program = process.platform === "win32" ? "git-http-backend.exe" : "git-http-backend";
  return found.status === 0 && fs.existsSync(path.join(found.stdout.trim(), program));
})();

/** A real git server on this machine, which lets one user in. */
export interface GitServer {
  /** Of the repository, which is empty at first. Its former name was "former.git". */
  url: string;
  folder: string;
  /** The next answer ends after so many bytes, as when the connection breaks. */
  breakAfter: number | null;
  /** Gives no answer. */
  isSilent: boolean;
  /** Requests that wait for one. */
  waiting: number;
  /** Says why it takes no commits; null while it does. */
  refusal: string | null;
  /** Runs git in the repository. */
  git(...args: string[]): string;
  /** Begins anew. */
  empty(): void;
  /** Commits a file, as somebody does on the code host's own pages. */
  addFile(name: string, content: string): void;
  stop(): Promise<void>;
}

export const USER = "ada";
export const TOKEN = "token-of-ada-123";

export async function startGitServer(): Promise<GitServer> {
  const root = fs.mkdtempSync(path.join(os.tmpdir(), "kelvra-git-"));
  const folder = path.join(root, "game.git");
  // Resets `self` too, so it can be called only once that constant has been set up, which is why
  // the first call stands at the end.
  const empty = () => {
    // `force` allows for the first call, when there is no folder yet. A hook written for a refusal
    // goes with the folder.
    fs.rmSync(folder, { recursive: true, force: true });
    execFileSync("git", ["init", "--bare", "--quiet", "--initial-branch=main", folder]);
    execFileSync("git", ["-C", folder, "config", "http.receivepack", "true"]);
    // As code hosts do.
    execFileSync("git", ["-C", folder, "config", "receive.fsckObjects", "true"]);
    Object.assign(self, { breakAfter: null, isSilent: false, waiting: 0, refusal: null });
  };
  // A failure in `answer` cuts the connection, so the client gets an error instead of waiting for
  // good.
  const server = http.createServer((request, response) => answer(request, response).catch(() => response.destroy()));
  // Besides words it takes an object with `input`, which git reads from its standard input. It
  // throws when git fails.
  const git = (...args: (string | { input: string })[]) => {
    const input = args.find((arg) => typeof arg === "object");
    const words = args.filter((arg) => typeof arg === "string");
    return execFileSync("git", ["-C", folder, ...words], { encoding: "utf8", ...input });
  };
  const self: GitServer = {
    url: "",
    folder,
    breakAfter: null,
    isSilent: false,
    waiting: 0,
    refusal: null,
    git,
    empty,
    // A bare repository has no working tree, so the commit is put together from a blob, a tree and
    // a commit object. `main` must already have a commit, which becomes the parent.
    addFile(name, content) {
      const blob = git("hash-object", "-w", "--stdin", { input: content }).trim();
      const tree = git("mktree", { input: `${git("ls-tree", "main")}100644 blob ${blob}\t${name}\n` }).trim();
      // Given with the command, since the machine may have no name and address set up for git.
      const person = ["-c", "user.name=Eve", "-c", "user.email=eve@example.com"];
      const commit = git(...person, "commit-tree", tree, "-p", "main", "-m", `Add ${name}`).trim();
      git("update-ref", "refs/heads/main", commit);
    },
    async stop() {
      // `close` waits for open connections, and those of requests left without an answer would
      // keep it from ever finishing.
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      fs.rmSync(root, { recursive: true, force: true });
    },
  };

  async function answer(request: http.IncomingMessage, response: http.ServerResponse): Promise<void> {
    const expected = `Basic ${Buffer.from(`${USER}:${TOKEN}`).toString("base64")}`;
    if (request.headers.authorization !== expected) {
      request.resume();
      response.writeHead(401, { "www-authenticate": 'Basic realm="git"' }).end();
      return;
    }
    if (self.isSilent) {
      // The response is neither written nor ended, so it stays open until the client gives up or
      // the server stops.
      self.waiting++;
      return;
    }
    const { pathname, search } = new URL(request.url!, "http://localhost");
    if (pathname.startsWith("/former.git/")) {
      // Only the first "former" is replaced, and the rest of the address stays:
      // `/former.git/info/refs?x` leads to `/game.git/info/refs?x`.
      response.writeHead(301, { location: request.url!.replace("former", "game") }).end();
      return;
    }
    if (self.refusal !== null) {
      // Git passes on to the client what the hook writes to its error output, and the exit code 1
      // turns the push down. The reason stands in single quotes, so it must not contain one.
      const hook = `#!/bin/sh\necho '${self.refusal}' >&2\nexit 1\n`;
      fs.writeFileSync(path.join(folder, "hooks/pre-receive"), hook, { mode: 0o755 });
    }
    // The backend is a CGI program: it takes the request from these variables and its standard
    // input, and finds the repository by joining the root and the path.
    const backend = spawn("git", ["http-backend"], {
      env: {
        ...process.env,
        GIT_PROJECT_ROOT: root,
        GIT_HTTP_EXPORT_ALL: "1",
        REMOTE_USER: USER,
        REQUEST_METHOD: request.method,
        PATH_INFO: decodeURIComponent(pathname),
        QUERY_STRING: search.slice(1),
        CONTENT_TYPE: request.headers["content-type"] ?? "",
        HTTP_CONTENT_ENCODING: request.headers["content-encoding"] ?? "",
        GIT_PROTOCOL: String(request.headers["git-protocol"] ?? ""),
      },
      stdio: ["pipe", "pipe", "inherit"],
    });
    request.pipe(backend.stdin);
    const chunks: Buffer[] = [];
    for await (const chunk of backend.stdout) chunks.push(chunk);
    const output = Buffer.concat(chunks);
    // The head ends at the first empty line, whose four bytes are left out of the body.
    const headEnd = output.indexOf("\r\n\r\n");
    const fields = output.subarray(0, headEnd).toString().split("\r\n");
    const headers = Object.fromEntries(fields.map((line) => line.split(": ") as [string, string]));
    const body = output.subarray(headEnd + 4);
    // By the rules of CGI a missing `Status` means 200. From "404 Not Found" the number 404 is
    // taken.
    response.writeHead(Number.parseInt(headers.Status ?? "200", 10), { ...headers, "content-length": body.length });
    if (self.breakAfter === null) return void response.end(body);
    // The length announced above is that of the whole body, so a client can tell that the answer
    // was cut short.
    response.write(body.subarray(0, self.breakAfter), () => response.destroy());
  }

  empty();
  // Port 0 lets the system choose a free one, so the address is known only after this.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  self.url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/game.git`;
  return self;
}
