import type { WorkspaceSvg } from "blockly/core";
import type { Target } from "#runtime/model/target.ts";
import { NextFrame } from "./next-frame.ts";
import type { CodeAreaContext } from "./workspace.ts";

/** Rest after the last news of the sprite before the palette shows where it stands, in milliseconds. */
const REST = 100;

const PLACING_BLOCKS = ["motion_glidesecstoxy", "motion_gotoxy", "motion_setx", "motion_sety"];

/** Tells the blocks that move a sprite to a place where it stands, also their copies in the user's own groups. */
export function writePosition(palette: WorkspaceSvg, target: Target): void {
  if (target.isStage) return;
  for (const block of PLACING_BLOCKS.flatMap((type) => palette.getBlocksByType(type))) {
    for (const axis of ["x", "y"] as const) {
      const [input] = block.getInputTargetBlock(axis.toUpperCase())?.inputList ?? [];
      input?.fieldRow[0]?.setValue(String(Math.round(target[axis]) + 0));
    }
  }
}

/** Writes into the palette what the project does: where the sprite stands and which monitors are shown. */
export class PaletteValues {
  readonly #context: CodeAreaContext;
  readonly #frame = new NextFrame(() => this.#flushMonitorUpdate());
  /** Ids of the monitors that are ticked in the palette. */
  #monitorCheckboxStates = new Map<string, boolean>();
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(context: CodeAreaContext) {
    this.#context = context;
  }

  onTargetsUpdate(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.writePosition(), REST);
  }

  writePosition(): void {
    const { vm, workspace } = this.#context;
    if (vm.editingTarget) writePosition(workspace.getFlyout().getWorkspace(), vm.editingTarget);
  }

  handleMonitorsUpdate(): void {
    this.#frame.request();
  }

  #flushMonitorUpdate(): void {
    const { vm, workspace } = this.#context;
    const before = this.#monitorCheckboxStates;
    // As they are by now: a tick that changes shows or hides its monitor, and another project may have come meanwhile.
    const monitors = vm.runtime.getMonitorState().valueSeq();
    this.#monitorCheckboxStates = new Map(monitors.map(({ id, visible }) => [id, visible]));
    const palette = workspace.getFlyout();
    const checkboxes = palette.checkboxIds();
    for (const id of new Set([...before.keys(), ...this.#monitorCheckboxStates.keys()])) {
      const isShown = this.#monitorCheckboxStates.get(id) ?? false;
      if (isShown === before.get(id)) continue;
      vm.runtime.monitorBlocks.update(id, { isMonitored: isShown });
      if (checkboxes.has(id)) palette.setCheckboxState(id, isShown);
    }
  }

  dispose(): void {
    clearTimeout(this.#timer);
    this.#frame.cancel();
  }
}
