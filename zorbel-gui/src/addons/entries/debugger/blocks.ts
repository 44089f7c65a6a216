import type { Thread } from "#runtime/engine/thread.ts";
import type { AddonPublicAPI } from "../../api.ts";
import type { LogsTab, LogType } from "./logs-tab.ts";

/** Stands around the word in the code of a block, so that nobody's own custom block has the same. */
const FRAME = "\u200b\u200b";
const codeOf = (word: string) => `${FRAME}${word}${FRAME}`;

/** The blocks with which a project tells the debugger something. */
export function addBlocks({ addon, msg }: AddonPublicAPI, { addLog }: LogsTab, openWindow: () => void): void {
  const { redux, traps } = addon.tab;
  const { pauseControl } = traps.vm.runtime;

  let hasComplained = false;
  const pause = (thread: Thread) => {
    if (!redux.state.zorbelGui.mode.isPlayerOnly) {
      pauseControl.setPaused(true);
      openWindow();
    } else if (!hasComplained) {
      hasComplained = true;
      addLog(msg("cannot-pause-player"), thread, "error");
    }
  };
  addon.tab.addBlock(codeOf("breakpoint"), {
    args: [],
    displayName: msg("block-breakpoint"),
    callback: (_values, thread) => pause(thread),
  });
  for (const type of ["log", "warn", "error"] satisfies LogType[]) {
    addon.tab.addBlock(`${codeOf(type)} %s`, {
      args: ["content"],
      displayName: msg(`block-${type}`),
      callback: ({ content }, thread) => addLog(content, thread, type),
    });
  }
}
