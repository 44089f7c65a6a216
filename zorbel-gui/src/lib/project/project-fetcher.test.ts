// @vitest-environment fresh-jsdom
import "#distribution/testing/addresses.ts";
import { afterEach, expect, it, vi } from "vitest";
import { guiStorage } from "../storage/gui-storage.ts";
import { fetchProjectData } from "./project-fetcher.ts";

const bytes = new ArrayBuffer(1);

/**
 * Puts a stub in the place of the global fetch and returns it, so that a test can read which
 * addresses were asked. Status 200 carries the single byte; other statuses carry an empty JSON
 * object, which can still be parsed as a description.
 */
function answerWith(status: number) {
  const fetch = vi.fn(async (_address: string) => new Response(status === 200 ? bytes : "{}", { status }));
  vi.stubGlobal("fetch", fetch);
  return fetch;
}

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  history.replaceState(null, "", "/");
});

it.each([
  { id: "12ab", query: "", address: "https://12ab" },
  { id: "0", query: "?project_url=example.org/a.zb3", address: "https://example.org/a.zb3" },
  { id: "0", query: "?project_url=http://example.org/a.zb3", address: "http://example.org/a.zb3" },
])("fetches $address for the project $id with the query '$query'", async ({ id, query, address }) => {
  history.replaceState(null, "", `/${query}`);
  const fetch = answerWith(200);
  expect(await fetchProjectData(id)).toEqual(bytes);
  expect(fetch.mock.calls).toEqual([[address]]);
});

// The page's own query comes before the one in the fragment, and project 0 gets no token even when
// the address has one.
it.each([
  { id: "0", address: "/?token=a", token: null },
  { id: "42", address: "/?token=a#42?token=b", token: "a" },
  { id: "42", address: "/#42?token=b", token: "b" },
])("loads project $id at $address with the token $token", async ({ id, address, token }) => {
  history.replaceState(null, "", address);
  const load = vi.spyOn(guiStorage, "load").mockResolvedValue({ data: new Uint8Array(1) } as never);
  await fetchProjectData(id);
  expect(load.mock.calls[0][1]).toBe(id);
  expect(guiStorage.projectToken).toBe(token);
});

it("says what is wrong with a project that cannot be had", async () => {
  answerWith(404);
  await expect(fetchProjectData("example.org/a.zb3")).rejects.toThrow("Request returned status 404");
  // A numbered project without a token in the address asks for its description first, so the 404
  // surfaces as the sharing message.
  await expect(fetchProjectData("42")).rejects.toThrow("Project is probably unshared. See https://");
  vi.spyOn(guiStorage, "load").mockResolvedValue(null as never);
  await expect(fetchProjectData("0")).rejects.toThrow("Could not find project");
});
