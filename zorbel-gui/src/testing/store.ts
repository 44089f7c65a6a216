/*
 * Gives tests the editor's real store around a fake runtime. createTestStore puts a new fake into
 * each store, so that changed targets and recorded calls do not leak into another.
 */
import { vi } from "vitest";
import type { MachineEvents, RuntimeEvents } from "#runtime/events.ts";
import { type PackedFiles, packFiles } from "#runtime/serialise/pack.ts";
import { Emitter } from "#runtime/util/emitter.ts";
import { guiInitialState } from "../reducers/gui.ts";
import { initialLocaleState } from "../reducers/locales.ts";
import { type AppStore, createAppStore, type RootState } from "../reducers/store.ts";

/** A runtime that holds a stage and does as it is told. `loadProject` may be given another behaviour. */
export function createFakeVm() {
  const runtime = Object.assign(new Emitter<RuntimeEvents>(), {
    targets: [{ id: "old stage", variables: {} }],
    // Looks the list up at each call, so it finds the new stage after loadProject has replaced the
    // targets.
    getTargetForStage: () => runtime.targets[0],
    renderer: null,
    flushWorkspace() {},
    emitProjectChanged() {},
  });
  const machine = Object.assign(new Emitter<MachineEvents>(), {
    runtime,
    assets: [] as { assetId: string; clean: boolean }[],
    pendingEdits: new Set<Promise<void>>(),
    // Returns a check that compares the stage by identity. It turns false once loadProject has
    // run, even if a new stage had the same id.
    rememberProject() {
      const stage = runtime.getTargetForStage();
      return () => runtime.getTargetForStage() === stage;
    },
    // Waits for the edits that are in the set at the time of the call, not for later ones.
    settleEdits: async () => void (await Promise.all(machine.pendingEdits)),
    quit: vi.fn(),
    loadProject: vi.fn(async (_data: unknown) => {
      runtime.targets = [{ id: "new stage", variables: {} }];
    }),
    saveProjectZb3: (): Promise<PackedFiles> =>
      packFiles([["project.json", new TextEncoder().encode('{"meta":{}}')]], false),
  });
  return machine;
}

type Gui = RootState["zorbelGui"];

/** The editor's real store, with parts of its start state replaced. */
export function createTestStore(changes: { [Slice in keyof Gui]?: unknown } = {}): AppStore {
  // The caller's changes come last and so win, even over the fake runtime.
  return createAppStore({
    locales: initialLocaleState,
    zorbelGui: { ...guiInitialState, vm: createFakeVm(), ...changes } as Gui,
  });
}
