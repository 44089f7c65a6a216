import { useState } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { roomHooks } from "../../../../lib/editor-hooks/room.ts";
import { mayLeaveRoom } from "../../../../lib/project/may-replace-project.ts";
import { isOfOtherProject, keepOpenProject, restoreSnapshot } from "../chat/snapshots.ts";
import type { ChatAttachment, ChatMessage, SessionSnapshot } from "../chat/types.ts";
import { msg } from "../texts.ts";

interface Options {
  vm: VirtualMachine;
  findSnapshot: (messageId: string) => SessionSnapshot | undefined;
  rollbackToMessage: (
    id: string,
    inputText: string,
    attachments: ChatAttachment[],
  ) => { snapshot?: SessionSnapshot; inputText: string; attachments: ChatAttachment[] } | null;
  /** The agent must have stopped, or it would write its reply back. */
  stop: () => Promise<void>;
  onReverted: (inputText: string, attachments: ChatAttachment[]) => void;
}

function mayRestore(vm: VirtualMachine, snapshot: SessionSnapshot): boolean {
  if (roomHooks.isGuest()) return mayLeaveRoom();
  return !isOfOtherProject(vm, snapshot) || confirm(msg("window.revert-other"));
}

/** Goes back to before a message: the conversation is cut there, and the project is as it was. */
export function useRevert({ findSnapshot, onReverted, rollbackToMessage, stop, vm }: Options) {
  const [isReverting, setReverting] = useState(false);
  /** What becomes of the project. */
  const [outcome, setOutcome] = useState("");
  /** The project of before is among the restore points. */
  const [isKept, setKept] = useState(false);

  const revert = async (id: string, { attachments = [], content }: ChatMessage): Promise<void> => {
    // One project after the other.
    if (isReverting) return;
    const kept = findSnapshot(id);
    if (kept?.projectJson && !mayRestore(vm, kept)) return;
    await stop();
    const result = rollbackToMessage(id, content, attachments);
    if (!result) return;
    onReverted(result.inputText, result.attachments);
    if (!result.snapshot?.projectJson) return;
    setReverting(true);
    setOutcome(msg("window.reverting"));
    const isKept = await keepOpenProject(vm);
    setKept(isKept);
    try {
      await restoreSnapshot(vm, result.snapshot);
      setOutcome(msg(isKept ? "window.reverted" : "window.reverted-only"));
    } catch (error) {
      console.error("[KelvraAgent] Failed to restore snapshot", error);
      setOutcome(msg("window.revert-failed"));
    }
    setReverting(false);
  };

  return { revert, isReverting, isKept, outcome, forgetOutcome: () => setOutcome("") };
}
