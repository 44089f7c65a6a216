/*
 * Runs pull, push, undo and remotes against a git server that is started once for the whole suite.
 * Two virtual machines take turns with the one repository of this window: `switchTo` puts away the
 * history of the one who leaves and imports that of the other. Before each test the server is
 * emptied, the first machine pushes a project and the second pulls it. A test therefore begins
 * with `bob` at work, one commit on both sides and a remote named "origin".
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from "vitest";
import type { VirtualMachine } from "#runtime/vm.ts";
import { endRequests, exclusively } from "../exclusive.ts";
import { importGitFromProject } from "../repository.ts";
import { type GitServer, hasGit, startGitServer, TOKEN, USER } from "../testing/git-server.ts";
import { openProject } from "../testing/open-project.ts";
import { storedHistory } from "../testing/stored-history.ts";
import { deleteRepository, GIT_FOLDER, getGitFileSystem, isRepositoryInitialized } from "../volume.ts";
import { checkoutBranchAndRestore } from "./branches.ts";
import { commitProject, initRepository } from "./commit.ts";
import { watchProject } from "./history.ts";
import { pullRepository } from "./pull.ts";
import { pushRepository } from "./push.ts";
import { readRepositoryState } from "./read-state.ts";
import { addRepositoryRemote } from "./remotes.ts";
import { undoCommit } from "./undo.ts";

describe.runIf(hasGit)("a code host", () => {
  let server: GitServer;
  beforeAll(async () => {
    server = await startGitServer();
  });
  afterAll(() => server.stop());

  const auth = { username: USER, token: TOKEN };
  const origin = { remote: "origin", branch: "main", auth };
  const spriteOf = (vm: VirtualMachine, name: string) =>
    vm.runtime.targets.find((target) => target.getName() === name)!;
  // Newest first, as the log gives them. A stored message ends with a line break, which is trimmed
  // for comparing.
  const messages = async () => (await readRepositoryState()).commits.map(({ message }) => message.trim());

  /** Two people at work on one project. Each has a repository, and the one at work has it in this window. */
  let ada: VirtualMachine;
  let bob: VirtualMachine;
  const kept = new Map<VirtualMachine, string>();
  let atWork: VirtualMachine;
  // The history must be read before the import replaces it. A machine without a kept history
  // imports `null`. The map is keyed by the machine itself, so what an earlier test kept is not
  // found by the new machines of the next one.
  async function switchTo(vm: VirtualMachine): Promise<void> {
    if (atWork) kept.set(atWork, (await storedHistory()) ?? "null");
    atWork = vm;
    await importGitFromProject(`{"meta":{"platform":{"git":${kept.get(vm) ?? "null"}}}}`);
    watchProject(vm);
  }

  // The order matters: the push gives the emptied server its `main`, and only then is there
  // something for `bob` to pull. He pulls by address, without adding a remote first; later tests
  // use the name "origin" that this leaves behind.
  beforeEach(async () => {
    server.empty();
    await deleteRepository();
    // "Ant" has one script of two blocks, so `changeScript` finds just one block below the top.
    // "Bee" is there to be renamed.
    const sprites = { Ant: { scripts: [[["event_whenflagclicked"], ["looks_show"]]] }, Bee: {} };
    ada = await openProject(sprites as never);
    bob = await openProject();
    await switchTo(ada);
    await initRepository({ vm: ada });
    await addRepositoryRemote({ vm: ada, name: "origin", url: server.url });
    await pushRepository({ vm: ada, ...origin });
    await switchTo(bob);
    await pullRepository({ vm: bob, remote: server.url, branch: "main", auth });
  });

  it("sends a project to a server and takes it from there, with nothing but what changed", async () => {
    expect(spriteOf(bob, "Ant").blocks.getScripts()).toHaveLength(1);
    spriteOf(bob, "Ant").x = 7;
    await commitProject({ vm: bob, message: "Move the ant" });
    await pushRepository({ vm: bob, ...origin });
    expect(server.git("log", "--format=%s")).toBe("Move the ant\nInitial commit\n");
    // Nothing is compared here: the server's git checks every object it was sent, and a damaged
    // one has to make the call itself fail.
    server.git("fsck", "--full", "--strict");
    await switchTo(ada);
    await pullRepository({ vm: ada, ...origin });
    expect(spriteOf(ada, "Ant").x).toBe(7);
    expect(await messages()).toEqual(["Move the ant", "Initial commit"]);
  });

  it("joins what both sides changed, and keeps files that others have put beside the project", async () => {
    // This puts a commit on the server that `bob` does not have, so his push is refused until he
    // has pulled.
    server.addFile("README.md", "A game");
    // The folder is named after the sprite, so the rename moves "Bee" to "Wasp" in the tree.
    spriteOf(bob, "Bee").sprite.name = "Wasp";
    await commitProject({ vm: bob, message: "Rename the bee" });
    await expect(pushRepository({ vm: bob, ...origin })).rejects.toThrow("Pull first");
    await pullRepository({ vm: bob, ...origin });
    await pushRepository({ vm: bob, ...origin });
    expect(server.git("ls-tree", "--name-only", "main").split("\n")).toEqual(
      expect.arrayContaining(["README.md", "Ant", "Wasp"]),
    );

    // `ada` still has only the first commit. Her own commit parts from what the server has by now,
    // so this pull has to merge.
    await switchTo(ada);
    spriteOf(ada, "Ant").sprite.costumes_[0]!.name = "black";
    await commitProject({ vm: ada, message: "Name the costume" });
    await pullRepository({ vm: ada, ...origin });
    expect(spriteOf(ada, "Wasp")).toBeDefined();
    expect(spriteOf(ada, "Ant").getCostumes()[0]!.name).toBe("black");
    expect((await messages())[0]).toBe(`Merge branch 'main' of ${server.url}`);

    // The merge's first parent is her own side. Going back to it brings "Bee" back but keeps the
    // costume name she had committed before the pull.
    await undoCommit({ vm: ada });
    expect(spriteOf(ada, "Bee")).toBeDefined();
    expect(spriteOf(ada, "Ant").getCostumes()[0]!.name).toBe("black");
    expect((await messages())[0]).toBe(`Undo: Merge branch 'main' of ${server.url}`);
  });

  // Changes the first block that is not at the top, which in "Ant" is `looks_show`. The cache is
  // reset so that scripts are not read from what was cached before the change.
  const changeScript = (vm: VirtualMachine, opcode: string) => {
    const { blocks } = spriteOf(vm, "Ant");
    blocks.update(Object.values(blocks._blocks).find((block) => !block.topLevel)!.id, { opcode });
    blocks.resetCache();
  };

  // Both sides change the same `looks_show` block, one to `looks_hide` and the other to
  // `looks_nextcostume`, so neither version can simply win.
  it("changes nothing when both sides changed the same script, until the user wants both versions", async () => {
    changeScript(bob, "looks_hide");
    await commitProject({ vm: bob, message: "Hide" });
    await pushRepository({ vm: bob, ...origin });
    await switchTo(ada);
    changeScript(ada, "looks_nextcostume");
    await commitProject({ vm: ada, message: "Next costume" });
    // Kept to show that a refused pull leaves the stored history exactly as it was, not only the
    // project.
    const before = await storedHistory();
    await expect(pullRepository({ vm: ada, ...origin })).rejects.toMatchObject({
      conflicts: [{ kind: "script", sprite: "Ant", name: "event_whenflagclicked" }],
    });
    expect(await storedHistory()).toBe(before);
    expect(JSON.stringify(ada.toJSON())).not.toContain("looks_hide");

    // The same pull now goes through. The pattern also fixes the order: the version of this side
    // comes before the one that was pulled, and both reach the other machine as two scripts.
    await pullRepository({ vm: ada, ...origin, keepsBoth: true });
    expect(JSON.stringify(ada.toJSON())).toMatch(/looks_nextcostume.*looks_hide/);
    await pushRepository({ vm: ada, ...origin });
    await switchTo(bob);
    await pullRepository({ vm: bob, ...origin });
    expect(spriteOf(bob, "Ant").blocks.getScripts()).toHaveLength(2);
  });

  it("adds a remote by its first pull, and none that cannot be reached", async () => {
    // `remote` stands behind the spread, so "mine" replaces "origin" while branch and token stay.
    const pull = (address: string) => pullRepository({ vm: bob, ...origin, remote: "mine", address });
    const names = async () => (await readRepositoryState()).remotes.map(({ name }) => name);
    await expect(pull("http://127.0.0.1:9/game.git")).rejects.toThrow("The connection to");
    expect(await names()).toEqual(["origin"]);
    // A scheme in mixed case must be accepted as well.
    await pull(server.url.replace("http", "Http"));
    expect(await names()).toEqual(["origin", "mine"]);
  });

  // "Aside" is a second child of the first commit. `bob` then loses that first commit and has a
  // `shallow` file that names his last commit as the beginning. The pull must fetch the first
  // commit again, although his own branch was built on it.
  it("pulls what began before the place where another program has cut the history short", async () => {
    const first = server.git("rev-parse", "main").trim();
    const person = ["-c", "user.name=Eve", "-c", "user.email=eve@example.com"];
    const aside = server.git(...person, "commit-tree", "main^{tree}", "-p", first, "-m", "Aside").trim();
    server.git("update-ref", "refs/heads/aside", aside);
    spriteOf(bob, "Ant").x = 7;
    const last = await commitProject({ vm: bob, message: "Move the ant" });
    await pushRepository({ vm: bob, ...origin });
    const volume = getGitFileSystem();
    // A loose object lies in a folder named by the first two digits of its id, with the remaining
    // digits as the file name. `keepCommits` writes commits to such files, so this one can be
    // removed alone.
    await volume.unlink(`${GIT_FOLDER}/objects/${first.slice(0, 2)}/${first.slice(2)}`);
    await volume.writeFile(`${GIT_FOLDER}/shallow`, `${last}\n`);
    await pullRepository({ vm: bob, ...origin, branch: "aside" });
    expect(await messages()).toEqual(["Aside", "Initial commit"]);
  });

  it("pulls only over work that is committed", async () => {
    spriteOf(bob, "Ant").x = 7;
    await expect(pullRepository({ vm: bob, ...origin })).rejects.toThrow(
      "Commit or discard local changes before pulling",
    );
    expect(spriteOf(bob, "Ant").x).toBe(7);
    // Checking out the current branch again drops the uncommitted move, after which the pull is
    // allowed.
    await checkoutBranchAndRestore({ vm: bob, ref: "main" });
    await pullRepository({ vm: bob, ...origin });
    expect(spriteOf(bob, "Ant").x).toBe(0);

    // The new file gives the pull something to fetch. The progress callback moves the sprite while
    // the pull is running, so a check at the start alone would miss it and the work would be
    // overwritten.
    server.addFile("README.md", "A game");
    const workOn = () => {
      spriteOf(bob, "Ant").x = 8;
    };
    await expect(pullRepository({ vm: bob, ...origin, onProgress: workOn })).rejects.toThrow("before pulling");
    expect(spriteOf(bob, "Ant").x).toBe(8);
  });

  // The project is the same before and after this commit. `undoCommit` takes the other files from
  // the parent too, so the new commit differs by the missing README.md.
  it("undoes a commit that changed only a file beside the project", async () => {
    server.addFile("README.md", "A game");
    await pullRepository({ vm: bob, ...origin });
    await undoCommit({ vm: bob });
    await pushRepository({ vm: bob, ...origin });
    expect(server.git("ls-tree", "--name-only", "main")).not.toContain("README.md");
  });

  // Git sets the address apart with angle brackets and ends the line with a line break, so these
  // are taken out of both fields, with the spaces around them.
  it("sends commits whose author has a name that no commit can hold", async () => {
    spriteOf(bob, "Ant").x = 7;
    await commitProject({ vm: bob, message: "Move", author: { name: "Ada <3", email: " <ada@example.com>\n" } });
    await pushRepository({ vm: bob, ...origin });
    expect(server.git("log", "-1", "--format=%an|%ae")).toBe("Ada 3|ada@example.com\n");
  });

  // `cleanRemoteName` turns these into `mine`, an empty name and `origin]`. Adding one may fail,
  // which is ignored: what counts is that the first remote is still readable afterwards.
  it.each(['mine"', '"', 'origin"]'])("keeps the address of a remote when another one is named %s", async (name) => {
    await addRepositoryRemote({ vm: bob, name, url: "https://example.com/other.git" }).catch(() => {});
    const { remotes } = await readRepositoryState();
    expect(remotes[0]).toEqual({ name: "origin", url: server.url });
    expect(remotes.every((remote) => !remote.name.includes('"'))).toBe(true);
  });

  it("finds a repository that was renamed, sends names that git keeps for itself, and says why it is refused", async () => {
    // The address has the former name and a slash at its end. `RemoteServer.open` cuts the slash,
    // and `followMoves` keeps the new place for what is sent later.
    await addRepositoryRemote({ vm: bob, name: "old", url: `${server.url.replace("game", "former")}/` });
    const { sprite } = spriteOf(bob, "Bee");
    // The first two get "-sprite" behind their folder names. The third has 64 letters of 4 bytes,
    // 256 in all, and is cut to 50 letters and a number.
    for (const name of [".gitmodules", "git~1", "🐝".repeat(64)]) {
      sprite.name = name;
      await commitProject({ vm: bob, message: name });
    }
    await pushRepository({ vm: bob, ...origin, remote: "old" });
    server.git("fsck", "--full", "--strict");

    server.refusal = "Only teachers may change this game";
    sprite.name = "Bee";
    await commitProject({ vm: bob, message: "Again" });
    await expect(pushRepository({ vm: bob, ...origin })).rejects.toThrow(
      /declined\nOnly teachers may change this game/,
    );
  });

  it("lets others use the repository while a server says nothing", async () => {
    server.isSilent = true;
    // The expectation is attached at once but awaited last, so the rejection that `endRequests`
    // causes is already handled when it comes.
    const pull = expect(pullRepository({ vm: bob, ...origin })).rejects.toThrow("The connection to");
    // Waits until the request has reached the server. Otherwise the next line might run before the
    // pull is waiting at all.
    await expect.poll(() => server.waiting).toBe(1);
    expect((await exclusively(readRepositoryState)).commits).toHaveLength(1);
    endRequests();
    await pull;
  });

  // The address does not begin with `http:` or `https:`, so it is refused before anything is sent.
  it("says which address to take in place of one for SSH", async () => {
    await addRepositoryRemote({ vm: bob, name: "ssh", url: "git@github.com:ada/game.git" });
    await expect(pushRepository({ vm: bob, ...origin, remote: "ssh" })).rejects.toThrow("begins with https://");
  });

  // Each row has a label, the options that differ, the value for `breakAfter`, and a part of the
  // expected message.
  it.each([
    ["a wrong token", { auth: { username: USER, token: "old" } }, null, "Authentication failed"],
    ["no token", { auth: { username: "", token: "" } }, null, "Authentication failed"],
    ["a server that goes half-way", {}, 2000, "The connection to 127.0.0.1"],
    ["a branch that is not there", { branch: "dev" }, null, 'no branch "dev"'],
  ])("leaves the project as it was with %s", async (_, options, breakAfter, reason) => {
    // The pull starts without a repository, so a failure must not leave a half-made one behind.
    await deleteRepository();
    const before = bob.toJSON();
    server.breakAfter = breakAfter;
    // The row's options come last and so replace the good token or branch.
    const pull = pullRepository({ vm: bob, remote: server.url, branch: "main", auth, ...options });
    await expect(pull).rejects.toThrow(reason);
    expect(isRepositoryInitialized()).toBe(false);
    expect(bob.toJSON()).toBe(before);
  });
});
