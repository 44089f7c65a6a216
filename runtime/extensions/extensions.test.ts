/*
 * Checks how extensions are loaded, shown, called, replaced and removed. The first tests give
 * loadRemote a worker faked in a context of its own and talk to the extension by messages. The
 * group "in the page" opens a whole VirtualMachine, loads scripts from data addresses or a stubbed
 * fetch, and looks at the palette, the primitives and running scripts. Many tests build their
 * source with counter, whose last part is the text that changes a method or registers the class.
 * The tests at the end turn to the built-in extensions.
 */
import { runInNewContext } from "node:vm";
import { describe, expect, test, vi } from "vitest";
import { ZorbelStorage } from "../storage/index.ts";
import { type Block, buildProject, type Stack } from "../testing/build.ts";
import { VirtualMachine } from "../vm.ts";
import type { BlockInfo } from "./api.ts";
import { builtinExtensions } from "./builtin/index.ts";
import { loadRemote, type Sandbox } from "./loaders/remote.ts";
import { iframeExtensionWorkerSource } from "./loaders/sandbox/source.ts";
import type { ExtensionRecord } from "./records.ts";
import { createSecurityManager } from "./security-manager.ts";

/**
 * The encoding matters: a bare # in the source, as in "#ff0000", would end the address and cut the
 * script off.
 */
const dataAddress = (source: string) => `data:application/javascript,${encodeURIComponent(source)}`;

/** A worker whose code runs in a global scope of its own, with messages copied on their way. */
function fakeWorker(): Sandbox {
  // Does nothing until the source of the sandbox adds its listener; a message sent earlier would
  // be lost.
  let receive = (_event: { data: unknown }) => {};
  const worker: Sandbox = {
    onmessage: null,
    // Copies as a real worker does, so a value that cannot be cloned throws here too.
    postMessage: (data) => receive({ data: structuredClone(data) }),
    terminate() {},
  };
  runInNewContext(iframeExtensionWorkerSource, {
    addEventListener: (_type: string, listener: typeof receive) => {
      receive = listener;
    },
    // The source runs before the loader can set onmessage, so an answer sent at once would reach
    // nobody. The microtask puts it off until then. The JSON round trip rebuilds objects of the
    // other context as plain ones of this one.
    postMessage: (data: unknown) =>
      queueMicrotask(() => worker.onmessage?.({ data: JSON.parse(JSON.stringify(data)) } as MessageEvent)),
    setTimeout,
  });
  return worker;
}

/**
 * The method add returns the running total, not N. The loop condition times counts 1, 2, 3, 0 and
 * is true for the first three, so the body runs three times and the next run starts afresh.
 */
const counter = (register: string) => `
  class Counter {
    constructor() { this.count = 0; }
    getInfo() {
      return {
        id: "counter",
        name: "Counter",
        blocks: [
          { opcode: "add", blockType: "reporter", text: "add [N] and [M]", arguments: { N: { type: "number", defaultValue: 1 }, M: { type: "string", menu: "sizes" } } },
          "---",
          { opcode: "times", blockType: "loop", text: "three times" },
        ],
        menus: { sizes: { acceptReporters: true, items: ["small", { text: "Large", value: "l" }] } },
      };
    }
    add({ N }) { this.count += Number(N); return this.count; }
    times() { this.round = ((this.round || 0) + 1) % 4; return this.round > 0; }
  }
  ${register}`;

/**
 * Passed along as the one on whose behalf questions are asked; tests check that the security
 * manager gets this very object.
 */
const asker = { refused: { count: 0 } };

test("a sandboxed extension is described and called by messages, and asks before it reaches out", async () => {
  const manager = createSecurityManager();
  const canFetch = vi.spyOn(manager, "canFetch");
  const source = counter(`
    Counter.prototype.reach = () => Zorbel.fetch("https://example.com/secret");
    Zorbel.extensions.register(new Counter());`);
  const [host] = await loadRemote({ source, url: "data:" }, fakeWorker, manager, asker);
  expect(await host!.getInfo()).toMatchObject({ id: "counter", name: "Counter" });
  await host!.call("add", [{ N: 2 }]);
  // The instance lives on in the sandbox between calls, so its count goes from 2 to 5, and the
  // text "3" is added as a number.
  expect(await host!.call("add", [{ N: "3" }])).toBe(5);
  await expect(host!.call("reach", [])).rejects.toThrow("Permission denied: https://example.com/secret");
  expect(canFetch).toHaveBeenCalledWith("https://example.com/secret", asker);
});

test("a sandbox that speaks for itself gets only the questions of the list, with texts that a user can judge", async () => {
  const manager = createSecurityManager();
  for (const name of ["canLoadExtensionFromProject", "canDownload"] as const) vi.spyOn(manager, name);
  const worker = fakeWorker();
  const answer = vi.spyOn(worker, "postMessage");
  // The index of a wish becomes the id of its request. Two names are not on the list, one text has
  // a million characters, and the last wish sends objects, one of them in the place of the asker.
  const wishes = [
    ["canLoadExtensionFromProject", ["https://a.test/"]],
    ["constructor", []],
    ["canDownload", ["https://a.test/", "x".repeat(1e6)]],
    ["canDownload", ["https://a.test/", { deep: 1 }, { refused: { count: -1e9 } }]],
  ];
  const source = counter(`
    ${JSON.stringify(wishes)}.forEach((args, id) => postMessage({ kind: "request", id, method: "ask", args }));
    Zorbel.extensions.register(new Counter());`);
  await loadRemote({ source, url: "data:" }, () => worker, manager, asker);
  const answers = answer.mock.calls.map(([message]) => message as { kind: string; id?: number });
  // The loader's own traffic goes through the same postMessage, so only answers that carry an id
  // are compared.
  expect(answers.filter(({ id, kind }) => kind === "answer" && id !== undefined)).toMatchObject([
    { id: 0, error: "There is no question canLoadExtensionFromProject." },
    { id: 1, error: "There is no question constructor." },
    { id: 2, value: false },
    { id: 3, value: false },
  ]);
  expect(manager.canLoadExtensionFromProject).not.toHaveBeenCalled();
  // The overlong text was answered with false without a question. The object reached the manager
  // as a text, and the asker is the loader's own, not the one the sandbox sent.
  expect(manager.canDownload).toHaveBeenCalledExactlyOnceWith("https://a.test/", "[object Object]", asker);
});

test.each([
  ["name: 'a'.repeat(5e6)", "a text that is too long"],
  ["blocks: Array(1e5).fill({ opcode: 'b' })", "too many blocks"],
  ["menuIconURI: 'data:image/png,' + 'a'.repeat(5e6)", "pictures are too large"],
])("a sandboxed extension with %s is refused", async (info, message) => {
  const source = `Zorbel.extensions.register({ getInfo: () => ({ id: "a", ${info} }) });`;
  // The description is checked during loading, so the promise of loadRemote itself rejects and no
  // host is handed out.
  const loading = loadRemote({ source, url: "data:" }, fakeWorker, createSecurityManager(), asker);
  await expect(loading).rejects.toThrow(message);
});

test("an extension that is stuck in a block is started anew when the project stops", async () => {
  const [first, second] = [fakeWorker(), fakeWorker()];
  // Each start of a sandbox takes the next worker from here, so the length tells how many starts
  // are left.
  const unused = [first, second];
  const source = counter("Zorbel.extensions.register(new Counter());");
  const load = loadRemote({ source, url: "data:" }, () => unused.shift()!, createSecurityManager(), asker);
  const [host] = await load;
  const end = vi.spyOn(first, "terminate");
  // No call is waiting, so this stop must not replace the worker: the second one is still unused
  // below.
  host!.handleStop!();
  expect(await host!.call("add", [{ N: 1 }])).toBe(1);
  expect(unused).toHaveLength(1);

  // It hears nothing more.
  first.postMessage = () => {};
  const stuck = expect(host!.call("add", [{ N: 1 }])).rejects.toThrow("does not answer");
  // Gives the call a turn to get under way, so that the stop finds it waiting.
  await Promise.resolve();
  host!.handleStop!();
  await stuck;
  expect(end).toHaveBeenCalled();
  // The answer is 5 and not 6, because the new sandbox has a new instance and the old count of 1
  // went with the first.
  expect(await host!.call("add", [{ N: 5 }])).toBe(5);

  host!.dispose!();
  await expect(host!.call("add", [{ N: 5 }])).rejects.toThrow("was removed");
});

test("a script in an endless loop is given up, so that the project that names it opens", async () => {
  vi.useFakeTimers();
  // The endless loop never really runs here. To the loader it looks just like a worker that sends
  // no message.
  const stuck = { onmessage: null, postMessage() {}, terminate: vi.fn() };
  // The expectation is attached before the time passes, so the rejection has a handler when it
  // comes.
  const loading = expect(
    loadRemote({ source: "for (;;);", url: "data:" }, () => stuck, createSecurityManager(), asker),
  ).rejects.toThrow("does not answer");
  await vi.advanceTimersByTimeAsync(10_000);
  vi.useRealTimers();
  await loading;
  expect(stuck.terminate).toHaveBeenCalled();
});

describe("in the page", () => {
  // Loads the counter class into the page itself, with the given text after it, and hands back the
  // machine once the extension is there.
  const openMachine = async (register: string) => {
    const vm = new VirtualMachine();
    vm.attachStorage(new ZorbelStorage());
    // Set before loading, as the mode is asked for when an address is loaded.
    vm.securityManager.getSandboxMode = () => "unsandboxed";
    await vm.extensionManager.loadExtensionURL(dataAddress(counter(register)));
    return vm;
  };

  test.each([
    ["registered by itself", "Zorbel.extensions.register(new Counter());"],
    ["left under a foreign name", "var tempExt = { Extension: Counter, info: {} };"],
  ])("an extension %s runs in scripts", async (_name, register) => {
    const vm = await openMachine(register);
    const number = (value: number) => [1, [4, value]];
    // One script: when the flag is clicked, the loop runs and sets x to what the reporter gives
    // for 5.
    const blocks = {
      flag: { opcode: "event_whenflagclicked", next: "loop", parent: null, topLevel: true },
      loop: { opcode: "counter_times", next: null, parent: "flag", inputs: { SUBSTACK: [2, "set"] } },
      set: {
        opcode: "data_setvariableto",
        parent: "loop",
        next: null,
        inputs: { VALUE: [3, "add", [10, ""]] },
        fields: { VARIABLE: ["x", "x"] },
      },
      add: { opcode: "counter_add", parent: "set", next: null, inputs: { N: number(5) } },
    };
    const stage = { isStage: true, name: "Stage", costumes: [], sounds: [], variables: { x: ["x", 0] }, blocks };
    await vm.loadProject({ targets: [stage], meta: {} });
    vm.greenFlag();
    for (let i = 0; i < 10; i++) vm.runtime._step();
    // The three rounds set x to 5, 10 and 15. A fourth would have made it 20, though ten steps
    // leave time for it.
    expect(vm.runtime.getTargetForStage()!.variables.x!.value).toBe(15);
  });

  test("the palette and the record carry its blocks and menus; removing it takes them back", async () => {
    const vm = await openMachine("Zorbel.extensions.register(new Counter());");
    const [category] = vm.runtime.getBlocksXML(null);
    expect(category!.id).toBe("counter");
    // A slot with a menu that accepts reporters gets a shadow block of its own, set to the first
    // entry.
    expect(category!.xml).toContain(
      '<value name="M"><shadow type="counter_menu_sizes"><field name="sizes">small</field>',
    );
    expect(vm.runtime._blockInfo[0]!.blocks[0]!.json).toMatchObject({ type: "counter_add", message0: "add %1 and %2" });
    vm.extensionManager.removeExtension("counter");
    expect(vm.runtime._blockInfo).toEqual([]);
    // Removal must reach the primitives as well as the palette, or scripts would still call the
    // old instance.
    expect(vm.runtime._primitives.counter_add).toBeUndefined();
  });

  test("a menu whose entries come later has its first one before its blocks are there", async () => {
    // Both menus name a method. The first answers at once, the second with a promise, which
    // loading has to wait for.
    const menus = `{ now: "early", then: { acceptReporters: true, items: "late" } }`;
    const vm = await openMachine(`
      Counter.prototype.early = () => ["e"];
      Counter.prototype.late = async () => ["l"];
      Counter.prototype.getInfo = () => ({
        id: "counter",
        blocks: [{ opcode: "a", text: "[A]", arguments: { A: { menu: "now" } } }],
        menus: ${menus},
      });
      Zorbel.extensions.register(new Counter());`);
    const [{ blocks, menus: shadows }] = vm.runtime._blockInfo as [ExtensionRecord];
    // Calls the options as a drop-down would: synchronously, so the entries must be known by then.
    const optionsOf = (json: unknown) => (json as { args0: { options: () => unknown }[] }).args0[0]!.options();
    expect(optionsOf(blocks[0]!.json)).toEqual([["e", "e"]]);
    // With acceptReporters the drop-down sits in the shadow block under menus, and not in the
    // block that uses it.
    expect(optionsOf(shadows[0]!.json)).toEqual([["l", "l"]]);
  });

  test("entries of menus may be pairs, have a text or a value alone, or be nothing", async () => {
    const vm = await openMachine(`
      const sizes = [["Large", "l"], { text: "Small" }, { value: 3 }, undefined, null, { text: "None", value: null }];
      Counter.prototype.getInfo = () => ({ id: "counter", blocks: [], menus: { sizes } });
      Zorbel.extensions.register(new Counter());`);
    const { sizes } = (vm.runtime._blockInfo as [ExtensionRecord])[0].menuInfo;
    // Empty entries vanish, a lone text or value serves as both, and values become texts, even
    // null.
    expect(sizes!.options()).toEqual([
      ["Large", "l"],
      ["Small", "Small"],
      ["3", "3"],
      ["None", "null"],
    ]);
  });

  test("a block with two mouths has a text above each", async () => {
    const block = `{ opcode: "choose", blockType: "conditional", branchCount: 2, text: ["if [A]", "else"] }`;
    // What is no block leaves no empty one.
    const vm = await openMachine(`
      Counter.prototype.getInfo = () => ({ id: "counter", blocks: [{ blockType: "xml" }, ${block}] });
      Zorbel.extensions.register(new Counter());`);
    expect(vm.runtime._blockInfo[0]!.blocks).toHaveLength(1);
    const { info, json } = vm.runtime._blockInfo[0]!.blocks[0]!;
    expect(info.text).toBe("if [A] else");
    // Texts and mouths take turns: message1 and message3 hold nothing but the slot for a stack,
    // and the second stack is named SUBSTACK2.
    expect(json).toMatchObject({ message0: "if %1", message1: "%1", message2: "else", message3: "%1" });
    expect(json!.args3).toEqual([{ type: "input_statement", name: "SUBSTACK2" }]);
  });

  test("borders and slots go with the colour of the blocks where an extension names only that", async () => {
    const blocks = `[{ opcode: "a", text: "a" }, { opcode: "b", text: "b", color1: "#08f" }]`;
    const vm = await openMachine(`
      Counter.prototype.getInfo = () => ({ id: "counter", color1: "#ff0000", blocks: ${blocks} });
      Zorbel.extensions.register(new Counter());`);
    const [{ blocks: entries }] = vm.runtime._blockInfo as [ExtensionRecord];
    // Collects the values of all keys that start with "colour", in the order in which the block
    // has them.
    const coloursOf = (json: unknown) =>
      Object.entries(json as object).flatMap(([key, value]) => (/^colour/.test(key) ? value : []));
    // The darker shades are 7/8 and 3/4 of the colour: ff, which is 255, gives df (223) and bf
    // (191).
    expect(coloursOf(entries[0]!.json)).toEqual(["#ff0000", "#df0000", "#bf0000", "#bf0000"]);
    // The colour of the block wins over that of the extension. The short form stays as written,
    // but counts as #0088ff for the shades: 88 gives 77 and 66.
    expect(coloursOf(entries[1]!.json)).toEqual(["#08f", "#0077df", "#0066bf", "#0066bf"]);
  });

  test("an extension that runs is not loaded again, but moves when the user thinks again about its sandbox", async () => {
    const vm = await openMachine(
      "globalThis.starts = (globalThis.starts || 0) + 1; Zorbel.extensions.register(new Counter());",
    );
    const { extensionManager: manager } = vm;
    const [url] = Object.values(manager.getExtensionURLs());
    await manager.loadExtensionURL(url!);
    // The script raises this number whenever it runs, so 1 shows that the second load did not run
    // it again.
    expect((globalThis as { starts?: number }).starts).toBe(1);
    vm.securityManager.getSandboxMode = () => "iframe";
    // There is no page for the frame.
    await expect(manager.loadExtensionURL(url!)).rejects.toThrow("in a sandbox");

    manager.removeExtension("counter");
    // The two loads overlap and get different modes. The second must not simply share the outcome
    // of the first, which runs in the page.
    vm.securityManager.getSandboxMode = vi.fn().mockReturnValueOnce("unsandboxed").mockReturnValue("iframe");
    const [first, second] = await Promise.allSettled([url!, url!].map((each) => manager.loadExtensionURL(each)));
    expect([first!.status, second!.status]).toEqual(["fulfilled", "rejected"]);
  });

  test("an extension is tried again for whoever asks while it still fails", async () => {
    const vm = new VirtualMachine();
    vm.securityManager.getSandboxMode = () => "unsandboxed";
    const source = counter("Zorbel.extensions.register(new Counter());");
    // Only the first request fails; each later one gets a Response of its own, since a body can be
    // read just once.
    const fetch = vi
      .spyOn(globalThis, "fetch")
      .mockRejectedValueOnce(new Error("slow"))
      .mockImplementation(async () => new Response(source));
    const load = () => vm.extensionManager.loadExtensionURL("https://example.com/counter.js");
    // The second load starts while the first is still waiting. It must try for itself instead of
    // failing along with it.
    const answers = await Promise.allSettled([load(), load()]);
    fetch.mockRestore();
    expect(answers.map(({ status }) => status)).toEqual(["rejected", "fulfilled"]);
  });

  test("an extension takes no block of another one over, and leaves the palette as it was", async () => {
    const vm = await openMachine("Zorbel.extensions.register(new Counter());");
    // Takes the place of the imported describe within this test and writes a getInfo with the
    // given id and blocks.
    const describe = (id: string, ...blocks: object[]) => `
      Counter.prototype.getInfo = () => (${JSON.stringify({ id, blocks })});
      Zorbel.extensions.register(new Counter());`;
    const load = (text: string) => vm.extensionManager.loadExtensionURL(dataAddress(counter(text)));
    // An id that is only the beginning of another one is no clash: this makes count_er beside the
    // blocks of counter.
    await load(describe("count", { opcode: "er", text: "er" }));
    // Id and opcode together give counter_menu_sizes, the name that the shadow block of the first
    // extension's menu already has.
    await expect(load(describe("counter_menu", { opcode: "sizes" }))).rejects.toThrow('"counter_menu_sizes" already');
    expect(vm.runtime._blockInfo.map(({ id }) => id)).toEqual(["counter", "count"]);
  });

  test("trust in an address does not reach the site that it leads to", async () => {
    const vm = new VirtualMachine();
    const trusted = "https://trusted.test/a.js";
    const answered = "https://other.test/b.js";
    // Every request is answered as if it had been redirected. The properties are defined on the
    // object because those of a Response can only be read.
    vi.stubGlobal("fetch", async () =>
      Object.defineProperties(new Response(counter("Zorbel.extensions.register(new Counter());")), {
        redirected: { value: true },
        url: { value: answered },
      }),
    );
    const { extensionManager: manager, securityManager } = vm;
    securityManager.getSandboxMode = (url) => (url === trusted ? "unsandboxed" : "iframe");
    const ask = vi.fn((url: string) => url === trusted);
    securityManager.canLoadExtensionFromProject = ask;
    // There is no page for the frame.
    await expect(manager.loadExtensionURL(trusted)).rejects.toThrow("in a sandbox");
    // Without an asker nobody is questioned, but the mode still goes by the address that answered,
    // so the script ends up in a sandbox.
    expect(ask).not.toHaveBeenCalled();
    await expect(manager.loadExtensionURL(trusted, asker)).rejects.toThrow("comes from https://other.test/b.js");
    // The question names the address that answered and not the trusted one that was asked for.
    expect(ask).toHaveBeenCalledExactlyOnceWith(answered, asker);
    vi.unstubAllGlobals();
  });

  test("an extension finds the one that was asked for before it, whichever arrives first", async () => {
    const vm = new VirtualMachine();
    vm.securityManager.getSandboxMode = () => "unsandboxed";
    const register = "Zorbel.extensions.register(new Counter());";
    // Throws when it runs too soon, which would make the Promise.all below reject.
    const second = `if (!Zorbel.vm.extensionManager.isExtensionLoaded("counter")) throw new Error("too early");`;
    vi.stubGlobal("fetch", async (url: string) => {
      // The second script arrives at once and the first 30 ms later, so the order has to come from
      // the loader. The replaced text is the id, the first "counter" in quotes.
      if (url.endsWith("second.js")) return new Response(second + counter(register).replace('"counter"', '"other"'));
      await new Promise((resolve) => setTimeout(resolve, 30));
      return new Response(counter(register));
    });
    const urls = ["https://a.test/first.js", "https://a.test/second.js"];
    await Promise.all(urls.map((url) => vm.extensionManager.loadExtensionURL(url)));
    expect([...vm.extensionManager._loadedExtensions.keys()]).toEqual(["counter", "other"]);
    vi.unstubAllGlobals();
  });

  test("the loaded extensions are in the order of the palette", () => {
    const { extensionManager: manager, runtime } = new VirtualMachine();
    for (const id of ["pen", "music", "translate"]) manager.loadExtensionIdSync(id);
    // Moves the third to the front. The record of loaded extensions and the palette must both
    // follow.
    manager.reorderExtension(2, 0);
    expect([...manager._loadedExtensions.keys()]).toEqual(["translate", "pen", "music"]);
    expect(runtime._blockInfo.map(({ id }) => id)).toEqual(["translate", "pen", "music"]);
  });

  test("a newer extension of the same id takes the place of the old one, whose address can be loaded again", async () => {
    const vm = await openMachine("Zorbel.extensions.register(new Counter());");
    const { extensionManager: manager } = vm;
    const old = Object.values(manager.workerURLs);
    // The comment at the end makes the address another one while the extension stays the same.
    await manager.loadExtensionURL(dataAddress(counter("Zorbel.extensions.register(new Counter()); // newer")));
    expect([vm.runtime._blockInfo.length, Object.keys(manager.workerURLs)]).toEqual([1, ["2"]]);
    await manager.loadExtensionURL(old[0]!);
    // The old address was dropped along with the old version, so it loads again and replaces the
    // newer one in turn.
    expect(Object.values(manager.workerURLs)).toEqual(old);
  });

  test("a script that runs goes on with the newer version, and without one that has gone", async () => {
    const vm = await openMachine("Zorbel.extensions.register(new Counter());");
    const said = new Set<string>();
    // The old version says a rising count, so any positive number is noted as "old". "new" is no
    // number and the empty text counts as 0, so both are kept as they are.
    vm.on("SAY", (_target, _kind, text) => said.add(Number(text) > 0 ? "old" : text));
    const say = ["looks_say", { MESSAGE: ["counter_add", { N: 1 }] }] satisfies Block;
    const script = [["event_whenflagclicked"], ["control_forever", { SUBSTACK: [say] }]] satisfies Stack;
    await vm.loadProject(buildProject({ Pip: { scripts: [script] } }));
    vm.greenFlag();
    // One step for each state of the extension: the old version, the newer one, and none.
    vm.runtime._step();
    const newer = "Counter.prototype.add = () => 'new'; Zorbel.extensions.register(new Counter());";
    await vm.extensionManager.loadExtensionURL(dataAddress(counter(newer)));
    vm.runtime._step();
    vm.extensionManager.removeExtension("counter");
    vm.runtime._step();
    // Without the extension the reporter gives an empty text, and the script goes on instead of
    // ending.
    expect([...said]).toEqual(["old", "new", ""]);
  });

  test("a version that cannot be shown leaves the one that runs in its place, and the palette whole", async () => {
    const vm = await openMachine("Zorbel.extensions.register(new Counter());");
    const { extensionManager: manager } = vm;
    // Both are compared again after each failure, so a broken version may leave no trace in the
    // addresses or in the record.
    const before = [manager.getExtensionURLs(), vm.runtime._blockInfo[0]];
    const broken = (blocks: string) => `
      Counter.prototype.getInfo = () => ({ id: "counter", blocks: ${blocks} });
      Counter.prototype.dispose = () => { throw new Error("It fails at its end, too."); };
      Zorbel.extensions.register(new Counter());`;
    // Three descriptions that break in different places: an entry that is null, a filter that is
    // no list, and a slot without a description.
    for (const blocks of ["[null]", `[{ opcode: "a", filter: 1 }]`, `[{ opcode: "a", arguments: { A: null } }]`]) {
      const loading = manager.loadExtensionURL(dataAddress(counter(broken(blocks))));
      await expect(loading).rejects.toThrow('The extension "counter" describes its blocks in a wrong way');
      expect([manager.getExtensionURLs(), vm.runtime._blockInfo[0]]).toEqual(before);
      expect(vm.runtime.getBlocksXML(null)).toHaveLength(1);
    }
  });

  test("what an extension alone may know never stays in the page", async () => {
    const page = globalThis as { Zorbel?: unknown; ownName?: unknown };
    const vm = new VirtualMachine();
    Object.assign(vm.securityManager, {
      getSandboxMode: () => "unsandboxed",
      usePrivateUnsandboxedExtensionAPI: () => true,
    });
    // Stands for something the page already had under this name, which must be there again after
    // loading.
    page.Zorbel = "the page's own";
    // The extension has to see its own Zorbel by all three names, while other names written to
    // window reach the page. Registering 20 ms later shows that loading waits for it.
    const source = `"use strict";
      const { vm } = Zorbel;
      Counter.prototype.add = () => [window.Zorbel, self.Zorbel, Zorbel].every((each) => each.vm === vm);
      window.ownName = window.btoa("a");
      window.setTimeout(() => ZorbelExtensions.register(new Counter()), 20);`;
    await vm.extensionManager.loadExtensionURL(dataAddress(counter(source)));
    expect([page.Zorbel, page.ownName]).toEqual(["the page's own", "YQ=="]);
    // Called after loading, when the page has its own value back, yet the extension still finds
    // the one given to it.
    expect(vm.runtime._primitives.counter_add!({}, {} as never)).toBe(true);
    await vm.extensionManager.loadExtensionURL(dataAddress(counter("var tempExt = { Extension: Counter };")));
    expect(vm.runtime._primitives.counter_add!({ N: 3 }, {} as never)).toBe(3);
  });

  test.each([
    ["a script that fails", "throw new Error('no')", /Error in unsandboxed script/],
    [
      "something that is no extension",
      "Zorbel.extensions.register(null)",
      /script data:application\/javascript\.{4} Check/,
    ],
    [
      "the id of a built-in one",
      "Counter.prototype.getInfo = () => ({ id: 'pen', blocks: [] }); Zorbel.extensions.register(new Counter());",
      /belongs to the editor/,
    ],
    [
      "a block that together with the id takes the place of the editor's",
      "Counter.prototype.getInfo = () => ({ id: 'control_if', blocks: [{ opcode: 'else' }] }); Zorbel.extensions.register(new Counter());",
      /There is a block "control_if_else" already/,
    ],
    [
      "one that throws a mere text",
      "Counter.prototype.getInfo = () => { throw 'not today'; }; Zorbel.extensions.register(new Counter());",
      /not today/,
    ],
  ])("%s is refused with a text for the user", async (_name, register, message) => {
    // The failure has to be an object with a message, even where the script throws a mere text.
    await expect(openMachine(register)).rejects.toMatchObject({ message: expect.stringMatching(message) });
  });
});

test.each(Object.keys(builtinExtensions))("the texts of the extension %s name every slot of its blocks", (id) => {
  const vm = new VirtualMachine();
  vm.extensionManager.loadExtensionIdSync(id);
  const blocks = vm.runtime._blockInfo[0]!.blocks as { info: BlockInfo }[];
  expect(blocks.length).toBeGreaterThan(0);
  for (const { info } of blocks) {
    // Collects the names in brackets. Both lists are sorted, since a text may mention the slots in
    // another order than the arguments.
    const named = [...info.text.matchAll(/\[(\w+)\]/g)].map((match) => match[1]);
    expect(named.sort(), info.opcode).toEqual(Object.keys(info.arguments).sort());
    expect(info.text, info.opcode).toMatch(/[a-z]/);
  }
});

test.each([
  ["that used it", {}],
  ["whose scripts were compiled beforehand", { blocks: {} }],
])("the camera goes off with the project %s", async (_name, change) => {
  const vm = new VirtualMachine();
  const camera = { enableVideo: vi.fn(async () => {}), disableVideo: vi.fn(), getFrame: () => null };
  vm.setVideoProvider(camera);
  const project = buildProject({ Sprite: { scripts: [[["videoSensing_videoToggle", { VIDEO_STATE: "on" }]]] } });
  // In the second case every target loses its blocks, so only the list of extensions in the
  // project can tell that the camera is used.
  const targets = (project.targets as object[]).map((target) => ({ ...target, ...change }));
  await vm.loadProject({ ...project, targets, extensions: ["videoSensing"] });
  // No flag is clicked, so the camera went on through opening the project and not through the
  // block.
  expect([camera.enableVideo, camera.disableVideo].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
  // The extension stays loaded, but this project neither names it nor has a block of it, which
  // turns the camera off.
  await vm.loadProject(buildProject({}));
  expect([camera.enableVideo, camera.disableVideo].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});

test("built-in extensions leave nothing behind that goes on without them", async () => {
  const vm = new VirtualMachine();
  const camera = { enableVideo: vi.fn(async () => {}), disableVideo: vi.fn(), getFrame: () => null };
  vm.setVideoProvider(camera);
  await vm.loadProject(buildProject({ Sprite: {} }));
  const sprite = vm.runtime.getSpriteTargetByName("Sprite")!;
  for (const id of ["videoSensing", "pen"]) vm.extensionManager.loadExtensionIdSync(id);
  // Calls the primitives directly, so that both extensions leave something to clean up: a running
  // camera and a listener on the sprite.
  vm.runtime._primitives.videoSensing_videoToggle!({ VIDEO_STATE: "on" }, {} as never);
  vm.runtime._primitives.pen_penDown!({}, { target: sprite } as never);
  expect([vm.runtime.ioDevices.video.isOn, sprite.onMoved]).toEqual([true, expect.any(Function)]);
  for (const id of ["videoSensing", "pen"]) vm.extensionManager.removeExtension(id);
  // Removal has to undo both, or the camera would go on filming and the sprite would keep calling
  // the pen.
  expect([vm.runtime.ioDevices.video.isOn, sprite.onMoved]).toEqual([false, null]);
  expect(camera.disableVideo).toHaveBeenCalledOnce();
});
