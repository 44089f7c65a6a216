import type { Kit } from "#block-kit/kit.ts";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import { paintHooks } from "#paint-editor/hooks.ts";
import type { AppStore, EditorAction, RootState } from "../reducers/store.ts";
import { editorHooks } from "./editor-hooks/index.ts";

export interface AddonHooksRecord {
  /** Called after every reduction, from inside it, so it must not dispatch. */
  appStateReducer(action: EditorAction, previous: RootState | undefined, next: RootState): void;
  appStateStore: AppStore | null;
  /** The block kit, from the first time that the code area is built. */
  blockly: Kit | null;
  /** The main workspace while it is mounted. */
  blocklyWorkspace: CodeWorkspace | null;
  /** Run once, in order, when `blockly` is set. Whoever waits looks at `blockly` first. */
  blocklyCallbacks: (() => void)[];
  /** Run after every application of a theme. */
  recolorCallbacks: (() => void)[];
  editor: typeof editorHooks;
  paint: typeof paintHooks;
}

/** What the editor hands to add-ons. One record for each window, also a page global. */
export const AddonHooks: AddonHooksRecord = {
  appStateReducer: () => {},
  appStateStore: null,
  blockly: null,
  blocklyWorkspace: null,
  blocklyCallbacks: [],
  recolorCallbacks: [],
  editor: editorHooks,
  paint: paintHooks,
};

(globalThis as { AddonHooks?: AddonHooksRecord }).AddonHooks = AddonHooks;
