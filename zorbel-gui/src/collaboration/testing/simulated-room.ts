import { vi } from "vitest";
import { ZorbelStorage } from "#runtime/storage/index.ts";
import { type Block, buildProject, call, define, drawingId, get, parameter, set } from "#runtime/testing/build.ts";
import { VirtualMachine } from "#runtime/vm.ts";
import { MemoryNetwork } from "../network/memory.ts";
import { CollaborationService } from "../service.ts";

const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="10" height="20"/>';
const flag: Block = ["event_whenflagclicked"];

/** A little of everything that a project can hold. */
export const sharedProject = buildProject({
  Pip: {
    scripts: [
      [
        flag,
        set("score", 0),
        ["control_repeat", { TIMES: 10, SUBSTACK: [["motion_movesteps", { STEPS: get("speed") }]] }],
      ],
      [define("jump %s", ["height"]), ["motion_changeyby", { DY: parameter("height") }]],
      [
        ["event_whenkeypressed", { KEY_OPTION: "space" }],
        call("jump %s", 10),
        ["event_broadcast", { BROADCAST_INPUT: "hop" }],
      ],
    ],
    variables: { speed: 3 },
    lists: { names: ["Ada", "Bo"] },
  },
  Bo: { scripts: [[["event_whenbroadcastreceived", { BROADCAST_OPTION: "hop" }], ["looks_nextcostume"]]] },
  Cat: {},
});

/** An editor window without a page. */
export class SimulatedWindow extends CollaborationService {
  readonly machine = new VirtualMachine();

  async start(project: unknown): Promise<void> {
    const storage = new ZorbelStorage();
    storage.createAsset(storage.AssetType.ImageVector, "svg", drawing, drawingId);
    this.machine.attachStorage(storage);
    await this.machine.loadProject(project);
    this.init(this.machine);
  }
}

/** A host and its guests in one process. Time passes only by `pass`, with the false timers of the test. */
export class SimulatedRoom {
  readonly network = new MemoryNetwork();
  readonly windows: SimulatedWindow[] = [];

  async pass(milliseconds: number): Promise<void> {
    await vi.advanceTimersByTimeAsync(milliseconds);
    // Pictures are packed in real time, which must not decide what happens first.
    await Promise.all(this.windows.flatMap(({ machine }) => [...machine.pendingEdits]));
  }

  /** Lets time pass until something is done. */
  async until<Result>(work: Promise<Result>): Promise<Result> {
    let isDone = false;
    const finish = () => {
      isDone = true;
    };
    work.then(finish, finish);
    while (!isDone) await this.pass(1);
    return work;
  }

  /** The first one is the host. Takes time, which somebody has to let pass. */
  async enter(username: string, code = "Cool-Cat-123"): Promise<SimulatedWindow> {
    const window = new SimulatedWindow(this.network);
    const isHost = this.windows.length === 0;
    this.windows.push(window);
    await window.start(isHost ? sharedProject : buildProject({ [`Sprite of ${username}`]: {} }));
    await window.connectToRoom(code, username, isHost);
    return window;
  }
}
