// @vitest-environment fresh-jsdom
import { act } from "react";
import { createIntl } from "react-intl";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { VirtualMachine } from "#runtime/vm.ts";
import { setCollaborationServer } from "../../lib/collaboration-server.ts";
import { mayReplaceProject } from "../../lib/project/may-replace-project.ts";
import {
  closeCollaborationModal,
  openCollaborationModal,
  setCollaborationRoomId,
} from "../../reducers/collaboration.ts";
import { setUsername } from "../../reducers/pq.ts";
import { click, render, type } from "../../testing/render.tsx";
import { createTestStore } from "../../testing/store.ts";
import { MemoryNetwork } from "../network/memory.ts";
import { LiveRoom } from "../room/live-room.ts";
import { CollaborationModalContainer } from "./collaboration-modal-container.tsx";
import { NotificationToast } from "./notification-toast.ts";
import { inLanguage } from "./room-texts.ts";
import { getInstance } from "./service-instance.ts";

/**
 * Vitest moves vi.mock above the imports, so what its factory refers to must be hoisted as well.
 */
const { network } = vi.hoisted(() => ({ network: { current: null as unknown as MemoryNetwork } }));
vi.mock("../network/peers.ts", () => ({
  PeerNetwork: class {
    /**
     * Looks up network.current at each call, so the one service that all tests share gets the
     * network made for the current test.
     */
    open = (id: string) => network.current.open(id);
  },
}));

/**
 * The store outlives each test, with the room id and the window's visibility that the last one
 * left in it.
 */
const store = createTestStore({ vm: new VirtualMachine() });
store.dispatch(setUsername("Eve"));
const draw = () => render(<CollaborationModalContainer onRequestClose={() => {}} />, store);
/**
 * Moves the fake clock inside act, so that promises settle and React has drawn before the next
 * check.
 */
const pass = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds));
const text = () => document.querySelector('[role="dialog"], dialog')!.textContent!;
const button = (name: string) => [...document.querySelectorAll("button")].find((each) => each.textContent === name)!;

let host: LiveRoom;
let page: ReturnType<typeof draw>;
beforeEach(async () => {
  vi.useFakeTimers();
  setCollaborationServer("ws://server.example");
  network.current = new MemoryNetwork();
  host = new LiveRoom(network.current);
  // Not awaited: connecting may need the fake clock, which moves only with the pass below.
  void host.connectToRoom("cool-cat-123", "Ada", true);
  // Some tests close the window, and the container draws nothing while the store says that it is
  // hidden.
  store.dispatch(openCollaborationModal());
  page = draw();
  await pass(200);
});
afterEach(async () => {
  // The service is one instance for all tests. It has to leave its room, and its remaining timers
  // get a minute to run out, before the real clock returns and the next test starts.
  getInstance().disconnect();
  await pass(60_000);
  page.unmount();
  vi.useRealTimers();
});

async function join(typed: string): Promise<void> {
  const field = document.querySelector("input")!;
  type(field, typed);
  act(() => field.dispatchEvent(new Event("blur")));
  click(button("Join Room"));
  await pass(1000);
}

it("joins by a room's address, once, and finds the room again after a change of language", async () => {
  // The room's id is taken out of the query, where another parameter stands before it.
  await join("http://editor.example/?theme=dark&room=cool-cat-123");
  expect(text()).toContain("Room: cool-cat-123");
  const { id } = getInstance();
  await pass(60_000);
  // The same id and two members after a minute mean that no second join followed the first,
  // although the room id has meanwhile come into the store.
  expect([getInstance().id, host.members.size]).toEqual([id, 2]);

  // Unmounting throws away all of the component's own state. What the new one shows comes from the
  // store and from the service, which kept the connection.
  page.unmount();
  page = draw();
  await pass(1000);
  expect(text()).toContain("Connected - 2 users online");
  expect(getInstance().id).toBe(id);
});

it("shows the room again when a lost connection comes back", async () => {
  await join("cool-cat-123");
  // The network goes down before the connection is cut, otherwise the first new attempt could
  // succeed and "Connecting to room..." might never be seen.
  network.current.isDown = true;
  act(() => network.current.cut(getInstance().id!));
  await pass(1500);
  expect(text()).toContain("Connecting to room...");
  network.current.isDown = false;
  await pass(5000);
  expect(text()).toContain("Room: cool-cat-123");
  expect(store.getState().zorbelGui.collaboration).toMatchObject({ isConnected: true, roomId: "cool-cat-123" });
});

it("joins a room that something else puts into the store, and says why one can't be joined", async () => {
  // onJoinRoom refuses a blank entry itself, before the service is asked to connect.
  await join(" ");
  expect(text()).toContain("Please enter a room ID");
  await join("wild-owl-000");
  expect(text()).toContain('Room "wild-owl-000" may not exist');
  await join("cool-cat-123");
  expect(text()).toContain("Connected - 2 users online");
  expect(document.querySelector(".notification")).toBeNull();
  click(button("Leave Room"));
  expect(document.querySelector(".notification")).not.toBeNull();

  // Only the store is changed here and no button is clicked, so it is useAutoJoin that makes the
  // container join.
  act(() => void store.dispatch(setCollaborationRoomId("cool-cat-123")));
  expect(document.querySelector("input")!.value).toBe("cool-cat-123");
  await pass(2000);
  expect(text()).toContain("Connected - 2 users online");
  click(button("Leave Room"));
  expect(document.querySelector("input")!.value).toBe("");
});

it("opens no room instead of one that the user no longer wants to join", async () => {
  act(() => void store.dispatch(setCollaborationRoomId("rad-bee-001")));
  // Short enough that the attempt is still under way when Cancel is clicked.
  await act(() => vi.advanceTimersByTimeAsync(100));
  expect(getInstance().phase).toBe("connecting");
  click(button("Cancel"));
  await pass(2000);
  // Two seconds later the phase is still "out", so the cancelled attempt has not gone on to create
  // the room under that id.
  expect(getInstance().phase).toBe("out");
});

it("asks a guest whether he leaves the room before he opens another project", async () => {
  await join("cool-cat-123");
  const intl = createIntl({ locale: "en" });
  // Answers no at first, so both the project and the membership have to stay as they are.
  const confirm = vi.fn(() => false);
  vi.stubGlobal("confirm", confirm);
  expect([mayReplaceProject(intl, true), getInstance().isMember]).toEqual([false, true]);
  const warning = "Replace contents of the current project?";
  // While the guest is connected, the question must be a different one from the usual warning
  // about replacing the project.
  expect(confirm).not.toHaveBeenCalledWith(warning);
  // Cutting the connection doesn't end the membership, as isMember stays true, but from here on
  // the usual warning is asked.
  act(() => network.current.cut(getInstance().id!));
  // What he does now is not with the host.
  expect([mayReplaceProject(intl, true), getInstance().isMember]).toEqual([false, true]);
  expect(confirm).toHaveBeenLastCalledWith(warning);
  confirm.mockReturnValue(true);
  // A yes also leaves the room, so isMember turns false.
  expect([mayReplaceProject(intl, false), getInstance().isMember]).toEqual([true, false]);
  // Three attempts and three questions: passing false as the second argument did not spare the
  // user the last one.
  expect(confirm).toHaveBeenCalledTimes(3);
  vi.unstubAllGlobals();
});

it("lists those who ask to come in until they have an answer", async () => {
  click(button("Create New Room"));
  await pass(1000);
  // The code was generated, so the test has to ask the service for it.
  const { roomId } = getInstance();
  // In a private room a newcomer waits for the host's answer instead of coming straight in.
  getInstance().changeRoomPrivacy("private");
  const guest = new LiveRoom(network.current);
  void guest.connectToRoom(roomId!, "Bo");
  await pass(1000);
  expect(text()).toContain("Pending Join Requests (1)");
  click(button("Deny"));
  await pass(1000);
  expect(text()).not.toContain("Pending Join Requests");
});

it("lets the reason of a refusal lie above the notice that the room was left", async () => {
  host.changeRoomPrivacy("private");
  await join("cool-cat-123");
  act(() => void store.dispatch(closeCollaborationModal()));
  // The guest is still waiting at this point, so the refusal ends an unanswered request and not a
  // membership.
  host.denyJoinRequest(getInstance().id!);
  await pass(1000);
  const notices = [...document.querySelectorAll(".notification")].map((notice) => notice.firstChild!.textContent);
  // The order in the document counts: the refusal comes last, after the notice of leaving.
  expect(notices).toEqual(["Disconnected from collaboration room", "Host denied your request"]);
});

it("tells only once why a lost room can't be reached", async () => {
  await join("cool-cat-123");
  act(() => void store.dispatch(closeCollaborationModal()));
  // Counts the calls and not the notices on the page, where a repeated one might already have
  // gone.
  const shown = vi.spyOn(NotificationToast, "warning");
  host.disconnect();
  // A minute is enough for the service to give up, as the phase "out" shows; the attempts before
  // that must not each bring a warning.
  await pass(60_000);
  expect(getInstance().phase).toBe("out");
  expect(shown).toHaveBeenCalledTimes(1);
});

it("takes the reason away as soon as the room is there again", async () => {
  await join("cool-cat-123");
  act(() => void store.dispatch(closeCollaborationModal()));
  network.current.isDown = true;
  act(() => network.current.cut(getInstance().id!));
  const warnings = () => document.querySelectorAll(".notification-warning").length;
  // Goes on in small steps until the warning is there, so the test does not depend on when exactly
  // the service first reports the failure.
  while (warnings() === 0) await pass(100);
  network.current.isDown = false;
  while (getInstance().phase !== "in") await pass(100);
  // Leaves the notice a moment to disappear after the room is back.
  await pass(400);
  expect(warnings()).toBe(0);
});

it("shows one notice for all who ask to come in, which leads to their list", async () => {
  click(button("Create New Room"));
  await pass(1000);
  const { roomId } = getInstance();
  getInstance().changeRoomPrivacy("private");
  act(() => void store.dispatch(closeCollaborationModal()));
  // Three separate guests ask at the same time, yet a single notice has to stand for them all.
  for (const name of ["Bo", "Cy", "Di"]) void new LiveRoom(network.current).connectToRoom(roomId!, name);
  await pass(1000);
  expect(document.querySelectorAll(".notification-info")).toHaveLength(1);
  // The notice is itself a button and its text carries the count. A click opens the window again,
  // and the notice goes.
  click(button("3 people want to join the collaboration room"));
  await pass(1000);
  expect(text()).toContain("Pending Join Requests (3)");
  expect(document.querySelectorAll(".notification-info")).toHaveLength(0);
});

it("tells in the user's language what goes wrong, and leaves alone what it does not know", () => {
  // Only one message is translated, so other wordings have nothing to be replaced with.
  const messages = { "gui.collaboration.unreachable": "Kein Raum {room}" };
  const tell = (wording: string) => inLanguage(wording, messages);
  // The room's name contains a space and brackets and has to arrive in the translation unchanged.
  expect(tell('Could not connect to host. Room "a (b)" may not exist or host may be offline.')).toBe("Kein Raum a (b)");
  expect(tell("Ada disconnected")).toBe("Ada disconnected");
  // Braces in an unknown text are not taken for a placeholder.
  expect(tell("Something else {room}")).toBe("Something else {room}");
});
