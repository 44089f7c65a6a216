import type { WorkspaceSvg } from "blockly/core";
import type { Variable } from "#block-kit/variables.ts";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import type { HeldBlock, WrittenEvent } from "#block-kit/workspace/others.ts";
import { Chain, Filter, operations, Signal } from "#widgets/hook-point.ts";

const acts = operations({
  /**
   * Makes a sprite the edited one and resolves with the workspace once it shows that sprite's blocks. Null while the
   * code area is hidden: edit through the runtime then. Rejects for an unknown sprite.
   */
  showTarget: async (_targetId: string): Promise<WorkspaceSvg | null> => null,
  /**
   * Hands `edit` the workspace with a sprite's blocks, or null as above. While the edited sprite is in use, it stays the
   * one that it was.
   */
  editTarget: (_targetId: string, edit: (workspace: WorkspaceSvg | null) => void): void => edit(null),
  /**
   * The user looks at something else than code, or is in the middle of something there. Another sprite would get what he
   * does next.
   */
  isTargetInUse: (): boolean => false,
  /**
   * Builds blocks or toolbox anew though the project is the same: in the next frame, once for all who ask until then.
   */
  refresh: (_parts: { blocks?: boolean; toolbox?: boolean }): void => {},
  /**
   * Scripts of a sprite were changed by others. The events lead from what is on screen to what there is now; nobody hears
   * of them, and the user goes on with what he is doing.
   */
  showEditsOfOthers: (_targetId: string, _events: readonly WrittenEvent[]): void => {},
  /** The block that hangs at the pointer, or the one into which the user is typing. */
  heldBlock: (): HeldBlock | null => null,
  canUseCloud: (): boolean => false,
});

/** The question for a variable's new name with its other properties. */
export interface PropertiesQuestion {
  title: string;
  /** Stands above the properties. */
  hint: string;
  hintClassName: string;
}

export const codeHooks = {
  ...acts,
  /** The code area has a new workspace, as for another language; null just before one goes. */
  workspaceChanged: new Signal<CodeWorkspace | null>(),
  /** Without an entry, whoever gives a variable another name is asked for nothing else. */
  variableProperties: new Filter<PropertiesQuestion | null, Variable | undefined>(),
  /** Around what `refresh` brings about, for workspaces beside the code area. It may close what is being typed. */
  redraw: new Chain<void, void>(),
  /** Sent when blocks look different from now on. Windows that show a picture of some draw it anew. */
  lookChanged: new Signal<void>(),
};
