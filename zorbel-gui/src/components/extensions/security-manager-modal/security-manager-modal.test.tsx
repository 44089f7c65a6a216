// @vitest-environment fresh-jsdom
import { act } from "react";
import { afterEach, expect, it, vi } from "vitest";
import { SecurityManagerContainer } from "../../../containers/extensions/security-manager.tsx";
import { securityManagerOperations } from "../../../lib/security/security-manager.ts";
import { click, render } from "../../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../../testing/store.ts";
import { decodeDataURL } from "./data-url.ts";
import { executableFileExtensions, isExecutable, shortenFileName } from "./file-names.ts";

afterEach(() => vi.useRealTimers());

it("takes no answer in the first moment of each prompt", async () => {
  vi.useFakeTimers();
  const vm = Object.assign(createFakeVm(), { extensionManager: { securityManager: {} as any } });
  const canNotify = async () => true;
  const page = render(<SecurityManagerContainer securityManager={{ canNotify }} />, createTestStore({ vm }));
  const { securityManager } = vm.extensionManager;
  expect(securityManager).toMatchObject({ ...securityManagerOperations, canNotify });

  const answers = [securityManager.canFetch("https://a.test/"), securityManager.canRedirect("https://b.test/")];
  const button = (text: string) => [...document.querySelectorAll("button")].find((one) => one.textContent === text)!;
  for (const [choice, address] of [
    ["Allow", "https://a.test/"],
    ["Deny", "https://b.test/"],
  ]) {
    await act(() => vi.dynamicImportSettled());
    await act(async () => {});
    expect(document.querySelector('[role="dialog"]')!.textContent).toContain(address);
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

it.each([
  ["data:text/javascript,hello%20world", "hello world"],
  ["data:text/javascript;base64,w6k=", "Ã©"],
  ["data:text/javascript,100%", "data:text/javascript,100%"],
  ["data:;base64,???", "data:;base64,???"],
  ["data:", "data:"],
])("shows %j as %j", (url, text) => {
  expect(decodeDataURL(url)).toBe(text);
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

it("shortens long file names on both sides of the last dot", () => {
  expect(executableFileExtensions.size).toBe(59);
  expect(shortenFileName("archive.tar.gz")).toEqual({ stem: "archive.tar", extension: "gz" });
  expect(shortenFileName("x".repeat(200))).toEqual({ stem: "x".repeat(200), extension: null });
  const { extension, stem } = shortenFileName(`${"a".repeat(81)}.${"b".repeat(30)}c`);
  expect([stem, extension]).toEqual([`${"a".repeat(80)}[...]`, `[...]${"b".repeat(29)}c`]);
});
