/*
 * Plays the user against the real queue of prompts: a test calls operations of the manager,
 * answers whichever prompt is open, and checks both the promises and what is remembered
 * afterwards. Prompts, manager and local storage are made anew before each test. The set of
 * addresses approved to run unsandboxed belongs to a module instead and lasts from one test to the
 * next, so a test that approves one needs an address that no other test expects to be sandboxed.
 */
import "#distribution/testing/addresses.ts";
import { beforeEach, expect, it, vi } from "vitest";
import { type SecurityPromptData, SecurityPrompts } from "./prompts.ts";
import { createSecurityOperations } from "./security-manager.ts";

let prompts: SecurityPrompts;
let manager: ReturnType<typeof createSecurityOperations>;

beforeEach(() => {
  const stored = new Map<string, string>();
  vi.stubGlobal("localStorage", {
    // Gives null for a missing key, as the browser's own storage does.
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
  prompts = new SecurityPrompts();
  manager = createSecurityOperations(prompts);
});

const shown = async () => {
  // Who asks next gets his turn in a later microtask.
  await new Promise((resolve) => setTimeout(resolve));
  return prompts.get();
};
/** Answers the open question and says which one it was. */
async function answer(isAllowed: boolean) {
  // Waits on both sides of the answer: before it, so that the question has opened, and after it,
  // so that the lock has passed to whoever waits next before the caller looks again.
  const prompt = await shown();
  prompt!.answer(isAllowed);
  await shown();
  return prompt!.type;
}

it("asks once for a website, also when several requests wait for the answer", async () => {
  // Two answers settle three requests. The first no is not shared, so the second request asks
  // again; its yes is remembered, and the third finds the site approved once it holds the lock,
  // and gives the lock back without a question.
  const first = [1, 2, 3].map((number) => manager.canFetch(`https://site.test/${number}`));
  await answer(false);
  await answer(true);
  expect(await Promise.all(first)).toEqual([false, true, true]);
  expect(await manager.canFetch("https://site.test/later")).toBe(true);
  expect(prompts.get()).toBeNull();
  for (const other of ["http://site.test/", "blob:https://site.test/1"]) {
    void manager.canFetch(other);
    expect(await answer(true)).toBe("Fetch");
  }
  // Approvals to embed are kept apart from those to fetch, so the yes from above does not help
  // here.
  void manager.canEmbed("https://site.test/");
  expect(await answer(true)).toBe("Embed");
});

it("shows one question after another, each with a number of its own", async () => {
  // Both wishes to record are made before any yes, so each has already passed the check for an
  // earlier permission and asks for itself. Only a call made after the yes, as at the end, goes
  // without a question.
  const answers = [manager.canOpenWindow("https://a.test/"), manager.canRecordAudio(), manager.canRecordAudio()];
  const numbers = [];
  for (const type of ["OpenWindow", "RecordAudio", "RecordAudio"]) {
    numbers.push((await shown())!.number);
    expect(await answer(true)).toBe(type);
  }
  expect(new Set(numbers).size).toBe(3);
  expect(await Promise.all(answers)).toEqual([true, true, true]);
  expect(await manager.canRecordAudio()).toBe(true);
});

it("listens to nobody who was refused three times, and drops the questions of those who are gone", async () => {
  const gone = new AbortController();
  const asker = { refused: { count: 0 }, signal: gone.signal };
  // Three refusals bring the count to 3. The other 97 wishes then get the lock one by one, are no
  // longer heard, and pass it on without showing anything.
  const wishes = Array.from({ length: 100 }, (_, i) => manager.canOpenWindow(`https://site.test/${i}`, asker));
  for (let i = 0; i < 3; i++) await answer(false);
  expect(new Set(await Promise.all(wishes))).toEqual(new Set([false]));
  expect([await manager.canRecordAudio(asker), prompts.get()]).toEqual([false, null]);

  // The count is read from the asker at each check, so a new counter makes him heard again.
  asker.refused = { count: 0 };
  const wish = manager.canNotify(asker);
  const next = manager.canNotify();
  const first = await shown();
  // An abort settles the open question with false without going through its answer, so the count
  // stays 0, and the lock moves on to the wish that waits.
  gone.abort();
  expect([await wish, (await shown())!.number]).toEqual([false, first!.number + 1]);
  await answer(true);
  expect([await next, asker.refused.count]).toEqual([true, 0]);
});

it("asks about all extensions of a project together, and never ticks their way out of the sandbox beforehand", async () => {
  localStorage.setItem("pq:persisted_unsandboxed", "true");
  const urls = ["https://a.test/a.js", "data:,code", "https://b.test/b.js"];
  // The first address comes twice: the question lists it once, and both wishes get its answer.
  const given = Promise.all([...urls, urls[0]!].map((url) => manager.canLoadExtensionFromProject(url)));
  await shown();
  const data = prompts.get()!.data as SecurityPromptData["LoadExtensions"];
  expect(data).toMatchObject({ urls, unsandboxed: false });
  data.onChoose(urls[2]!, false);
  data.onChangeUnsandboxed!({ target: { checked: true } } as never);
  expect(await answer(true)).toBe("LoadExtensions");
  expect([await given, prompts.get()]).toEqual([[true, true, false, true], null]);
  // The ticked box frees only the data address. The one from a.test was allowed as well, yet stays
  // in the iframe.
  expect(urls.map(manager.getSandboxMode)).toEqual(["iframe", "unsandboxed", "iframe"]);
});

it("asks once about the code of a project, and not again about what may run", async () => {
  const given = Promise.all(["a()", "b()"].map((code) => manager.canRunCustomCode(code)));
  expect((await shown())!.data).toEqual({ code: ["a()", "b()"] });
  await answer(true);
  // Approved code is answered with a plain true instead of a promise, which is why the middle call
  // needs no await.
  expect([await given, manager.canRunCustomCode("b()"), prompts.get()]).toEqual([[true, true], true, null]);
  // Code is compared to the letter, so one more space makes it a new question.
  void manager.canRunCustomCode("b() ");
  expect(await answer(false)).toBe("RunCode");
});

// Parsing puts scheme and host in lower case before prefixes are compared, which lets the second
// row match. In the third, what stands before the @ is a user name, and the host is evil.test.
it.each([
  ["http://localhost:8000/a.js", "iframe"],
  ["HTTPS://Extensions.Kelvra.example/a.js", "unsandboxed"],
  ["https://extensions.kelvra.example@evil.test/a.js", "iframe"],
  ["https://extensions.kelvra.example.evil.test/a.js", "iframe"],
])("an extension at %s runs in the mode %s", (url, mode) => {
  expect(manager.getSandboxMode(url)).toBe(mode);
});

// A boolean is an answer given without a question; a text is the type of the prompt that must
// open. The port 8080 is part of the origin, so that address no longer has a known ending.
// Embedding does not consult the origins known for fetching. The host made of repeats has 404
// characters, more than the 253 allowed.
it.each([
  ["canFetch", "file:///etc/passwd", false],
  ["canFetch", "relative.json", false],
  ["canFetch", "https://api.github.com/repos", true],
  ["canFetch", "https://somebody.itch.io/game", true],
  ["canFetch", "https://somebody.itch.io:8080/game", "Fetch"],
  ["canFetch", "https://itch.io.evil.test/", "Fetch"],
  ["canFetch", "wss://chat.test/", "Fetch"],
  ["canEmbed", "https://api.github.com/", "Embed"],
  ["canFetch", `https://${"a.".repeat(200)}test/`, false],
  ["canOpenWindow", "javascript:alert(1)", false],
  ["canOpenWindow", "file:///etc/passwd", false],
  ["canOpenWindow", "mailto:a@b.test", "OpenWindow"],
  ["canRedirect", "page.html", false],
  ["canDownload", "https://a.test/x.exe", "Download"],
] as const)("%s(%j) answers or asks: %j", async (question, url, outcome) => {
  const given = question === "canDownload" ? manager.canDownload(url, "x.exe") : manager[question](url);
  if (typeof outcome === "boolean") expect(await given).toBe(outcome);
  else expect(await answer(false)).toBe(outcome);
});

it("lets code from a project run without the sandbox only when the user has ticked that box", async () => {
  const url = "data:application/javascript,1";
  const load = async (isTicked: boolean, isAllowed: boolean) => {
    const given = manager.canLoadExtensionFromProject(url);
    // Read afresh each time, because a change to the open prompt puts a new data object in place
    // of the old one.
    const data = () => prompts.get()!.data as SecurityPromptData["LoadExtension"];
    await shown();
    const before = data().unsandboxed;
    data().onChangeUnsandboxed!({ target: { checked: isTicked } } as never);
    expect(data().unsandboxed).toBe(isTicked);
    await answer(isAllowed);
    return [await given, before, manager.getSandboxMode(url)];
  };
  // A tick counts only together with a yes: refused with the tick, or allowed without it, the
  // address stays in the iframe. The box starts unticked in all three rounds.
  expect(await load(true, false)).toEqual([false, false, "iframe"]);
  expect(await load(false, true)).toEqual([true, false, "iframe"]);
  expect(await load(true, true)).toEqual([true, false, "unsandboxed"]);
  expect(await manager.canLoadExtensionFromProject(url)).toBe(true);
  expect(localStorage.getItem("pq:persisted_unsandboxed")).toBe("true");
});
