// @vitest-environment fresh-jsdom
import * as git from "isomorphic-git";
import { act } from "react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { roomHooks } from "../../lib/editor-hooks/room.ts";
import { click, render, type } from "../../testing/render.tsx";
import { storeRemoteAuth } from "../credentials.ts";
import { repository } from "../operations/history.ts";
import { GitModalContainer } from "./git-modal-container.tsx";

/**
 * Two different hosts, so that a token sent to the wrong one shows up in `sent`.
 */
const [OURS, THEIRS] = ["https://ours.example/game.git", "https://theirs.example/game.git"];
/**
 * A commit has to name a tree. With the empty one, no file needs to be added first.
 */
const EMPTY_TREE = "4b825dc642cb6eb9a060e54bf8d69288fbee4904";

const labelled = (label: string) => document.querySelector<HTMLInputElement>(`[aria-label="${label}"]`)!;
const button = (text: string) => [...document.querySelectorAll("button")].find((each) => each.textContent === text)!;
/** Look-ups are done, and nothing is under way. */
const settled = () =>
  vi.waitFor(async () => {
    // Lets pending promises and state updates finish, so that the button is not read too early.
    await act(async () => {});
    expect(button("Refresh").disabled).toBe(false);
  });
const auth = () => [labelled("Username").value, labelled("Personal Access Token / Password").value];
async function choose(label: string, value: string): Promise<void> {
  // `labelled` is typed for inputs, but it finds any element with that label.
  const list = labelled(label) as unknown as HTMLSelectElement;
  await act(async () => {
    list.value = value;
    // React listens at the root, so the event has to bubble to reach the handler.
    list.dispatchEvent(new Event("change", { bubbles: true }));
  });
}

let page: ReturnType<typeof render>;
/** What servers were sent to prove who asks. */
const sent: [host: string, authorization: string | undefined][] = [];
// The repository, its remotes and the saved token have to be there before the window is rendered,
// since it reads them when it mounts.
beforeEach(async () => {
  await git.init({ ...repository, defaultBranch: "main" });
  await git.commit({ ...repository, tree: EMPTY_TREE, message: "Begin", author: { name: "Ada", email: "" } });
  await git.addRemote({ ...repository, remote: "origin", url: OURS });
  await git.addRemote({ ...repository, remote: "other", url: THEIRS });
  await storeRemoteAuth(OURS, { username: "ada", token: "secret-of-ours" });
  sent.length = 0;
  // Every request is noted and refused, so each push here fails, but only after its headers were
  // seen.
  vi.stubGlobal("fetch", async (url: string, { headers }: { headers: Record<string, string> }) => {
    sent.push([new URL(url).host, headers.Authorization]);
    return new Response("", { status: 401 });
  });
  page = render(<GitModalContainer />);
  await settled();
});
afterEach(() => {
  page.unmount();
  vi.unstubAllGlobals();
});

it("shows and sends a token only for the remote that it belongs to", async () => {
  // "origin" is chosen at the start, because the refresh prefers it when nothing was chosen
  // before.
  expect(auth()).toEqual(["ada", "secret-of-ours"]);
  await choose("Select remote", "other");
  expect(auth()).toEqual(["", ""]);
  click(button("Push"));
  await settled();
  expect(sent[0]).toEqual(["theirs.example", undefined]);
  expect(sent.some(([, authorization]) => authorization)).toBe(false);

  type(labelled("Personal Access Token / Password"), "secret-of-theirs");
  // The chosen remote goes before a typed address, so this must not send the new token to the
  // other host.
  type(labelled("https://github.com/you/project.git"), OURS);
  expect(auth()).toEqual(["", "secret-of-theirs"]);
  click(button("Push"));
  await settled();
  // With no user name, "oauth2" stands in for it beside the token.
  expect(sent.at(-1)).toEqual(["theirs.example", `Basic ${btoa("oauth2:secret-of-theirs")}`]);
  expect(document.querySelector('[role="alert"]')!.textContent).toBe(
    "Push failed: Authentication failed. Check your username and personal access token.",
  );
  await choose("Select remote", "origin");
  expect(auth()).toEqual(["ada", "secret-of-ours"]);
  // Both tokens contain "secret", so this one search finds either of them if it was stored as
  // plain text.
  expect(JSON.stringify(localStorage)).not.toContain("secret");
});

it.each([
  ["both fields are emptied", ["Username", "Personal Access Token / Password"], ["ada", "secret-of-ours"]],
  ["the token was taken out first", ["Personal Access Token / Password", "Username"], ["ada", ""]],
])("goes on knowing what it knew when %s", async (_, labels, known) => {
  for (const label of labels) {
    act(() => labelled(label).focus());
    // One letter at a time, as a user does it, and each step is saved: "ada", "ad", "a", then
    // nothing. The last step has to bring back the full name, not "a".
    while (labelled(label).value) type(labelled(label), labelled(label).value.slice(0, -1));
  }
  click(button("Refresh"));
  await settled();
  expect(auth()).toEqual(known);
});

it("keeps a token that was typed before the address", async () => {
  await choose("Select remote", "");
  type(labelled("Personal Access Token / Password"), "secret");
  // The first is no address yet, and the others are on different hosts. The token must outlast
  // each of them, as it belongs to no address so far.
  for (const address of ["h", "https://n", "https://new.example/game.git"]) {
    type(labelled("https://github.com/you/project.git"), address);
    await act(async () => {});
  }
  expect(auth()).toEqual(["", "secret"]);
});

it("keeps the name that was typed for commits while the address of another remote is typed", async () => {
  type(labelled("Name"), "Zoe");
  vi.useFakeTimers();
  type(labelled("https://github.com/you/project.git"), THEIRS);
  await act(async () => {});
  // Longer than the 600 ms that the look-up of an author waits after typing, so a late answer
  // would show.
  await act(() => vi.advanceTimersByTimeAsync(1000));
  vi.useRealTimers();
  expect(labelled("Name").value).toBe("Zoe");
});

it("leaves the host's project alone in the window of a guest", async () => {
  const withdraw = roomHooks.provide({ isGuest: () => true });
  click(button("Restore"));
  await settled();
  expect(document.querySelector('[role="alert"]')!.textContent).toContain("Only the host can");
  // Otherwise the tests that follow would run as a guest, too.
  withdraw();
});

it("asks before the page goes until the work is done, also when the git window was closed before", async () => {
  // `dispatchEvent` returns false when a listener has prevented the default, which works only if
  // the event is cancelable.
  const isAsking = () => !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  type(labelled("new-branch"), "idea");
  click(button("Create branch"));
  // Closes the window while the branch is still being made. The work must not wait for a window
  // that is gone, or the question would stay for good.
  page.unmount();
  expect(isAsking()).toBe(true);
  await vi.waitFor(() => expect(isAsking()).toBe(false));
});
