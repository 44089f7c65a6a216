// @vitest-environment fresh-jsdom
import { act } from "react";
import { afterEach, expect, it, vi } from "vitest";
import { SecurityManagerContainer } from "../../../containers/extensions/security-manager.tsx";
import { securityManagerOperations } from "../../../lib/security/security-manager.ts";
import { click, render } from "../../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../../testing/store.ts";
import { decodeDataURL, URLDisplay, unhide } from "./displays.tsx";
import { executableFileExtensions, isExecutable, shortenFileName } from "./file-names.ts";

// Runs after a failed test too, so a fake clock can't leak into the tests that follow.
afterEach(() => vi.useRealTimers());

// Two requests wait at once, and each prompt has to hold back its buttons for its own 750 ms. The
// second round shows that the waiting time starts afresh and isn't inherited from the first
// prompt.
it("takes no answer in the first moment of each prompt", async () => {
  vi.useFakeTimers();
  // Starts empty, because rendering the container is what puts the operations in.
  const vm = Object.assign(createFakeVm(), { extensionManager: { securityManager: {} as any } });
  const canNotify = async () => true;
  const page = render(<SecurityManagerContainer securityManager={{ canNotify }} />, createTestStore({ vm }));
  const { securityManager } = vm.extensionManager;
  // The operation given as a prop comes last in the spread, so it must have replaced the standard
  // one of the same name.
  expect(securityManager).toMatchObject({ ...securityManagerOperations, canNotify });

  // Not awaited here, since neither settles before its prompt is answered below.
  const answers = [securityManager.canFetch("https://a.test/"), securityManager.canRedirect("https://b.test/")];
  const button = (text: string) => [...document.querySelectorAll("button")].find((one) => one.textContent === text)!;
  for (const [choice, address] of [
    ["Allow", "https://a.test/"],
    ["Deny", "https://b.test/"],
  ]) {
    await act(() => vi.dynamicImportSettled());
    await act(async () => {});
    expect(document.querySelector('[role="dialog"]')!.textContent).toContain(address);
    // 740 ms is still too early, so neither the click nor going back in the browser may answer.
    // Another 10 ms make 750, and the same click counts.
    act(() => vi.advanceTimersByTime(740));
    click(button(choice!));
    act(() => window.dispatchEvent(new PopStateEvent("popstate")));
    expect(document.querySelector('[role="dialog"]')!.textContent).toContain(address);
    act(() => vi.advanceTimersByTime(10));
    click(button(choice!));
    await act(async () => {});
  }
  expect(await Promise.all(answers)).toEqual([true, false]);
  expect(document.querySelector('[role="dialog"]')).toBeNull();
  page.unmount();
});

// The bytes w6k= are C3 A9, which is é only when read as UTF-8. The last three can't be decoded,
// for a byte that isn't UTF-8, bad base64 and a missing comma, so the address itself comes back.
it.each([
  ["data:text/javascript,hello%20world", "hello world"],
  ["data:text/javascript;base64,w6k=", "é"],
  [" DATA:text/javascript;BASE64,w6k=", "é"],
  ["data:text/javascript,%61%6C%65rt()//%", "alert()//%"],
  ["data:text/javascript,%FF", "data:text/javascript,%FF"],
  ["data:;base64,???", "data:;base64,???"],
  ["data:%61lert()", "data:%61lert()"],
])("shows %j as %j", (url, text) => {
  expect(decodeDataURL(url)).toBe(text);
});

it.each([
  [`https://a.test/${"b".repeat(85)}`, `https://a.test/${"b".repeat(85)}`],
  [`https://a.test/${"b".repeat(86)}`, `https://a.test/${"b".repeat(85)}...`],
  [`https://me@${"a".repeat(120)}.test/b`, `https://${"a".repeat(120)}.test...`],
  [`https://a.test/${"é".repeat(85)}`, `https://a.test/${"é".repeat(85)}`],
  ["https://a.test/\u202e“中\u3164%FF", "https://a.test/%E2%80%AE%E2%80%9C%E4%B8%AD%E3%85%A4%FF"],
  ["https://a.test/\u3164", "https://a.test/%E3%85%A4"],
])("cuts a long address behind its site: %s", (url, text) => {
  const page = render(<URLDisplay url={url} />, createTestStore());
  expect(document.querySelector("p")!.textContent).toBe(text);
  page.unmount();
});

it("shows the beginning of code that is too long to show, however it is written", () => {
  for (const letter of ["a", "%61", "%C3%A9", "%E4%B8%AD", "%F0%9F%8C%99"]) {
    const shown = decodeDataURL(`data:,x${letter.repeat(5e5)}`);
    // The least length accepted: for "%61" it is 500000 / 3, so 166667 letters.
    const count = 5e5 / letter.length;
    const isRight =
      shown.startsWith(`x${decodeURIComponent(letter)}`) && shown.endsWith(`${decodeURIComponent(letter)}...`);
    expect([letter, isRight, shown.length >= count]).toEqual([letter, true, true]);
  }
});

it.each([
  ["one();\n\n  two();", "one();\n\n  two();"],
  [`one();${"\n ".repeat(50)}two();`, "one();\n\ntwo();"],
  [`one();${" ".repeat(500)}two();`, "one(); two();"],
  ["one(); /* \u202e */", "one(); /* \\u202e */"],
])("leaves nothing of the code %j out of sight", (code, shown) => {
  expect(unhide(code)).toBe(shown);
});

it.each([
  ["SETUP.EXE", true],
  ["setup.exe. .", true],
  [".sh", true],
  ["archive.tar.gz", false],
  ["notes.", false],
  ["exe", false],
])("knows whether %j is a program: %j", (name, expected) => {
  expect(isExecutable(name)).toBe(expected);
});

// The count of 59 notices an ending that was lost or run together with its neighbour in the long
// string.
it("shortens long file names on both sides of the last dot", () => {
  expect(executableFileExtensions.size).toBe(59);
  expect(shortenFileName("archive.tar.gz")).toEqual({ stem: "archive.tar", extension: "gz" });
  expect(shortenFileName("x".repeat(200))).toEqual({ stem: "x".repeat(200), extension: null });
  const { extension, stem } = shortenFileName(`${"a".repeat(81)}.${"b".repeat(30)}c`);
  expect([stem, extension]).toEqual([`${"a".repeat(80)}[...]`, `[...]${"b".repeat(29)}c`]);
});
