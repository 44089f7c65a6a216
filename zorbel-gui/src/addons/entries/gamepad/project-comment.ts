import { commentToXml } from "#runtime/model/block-xml.ts";
import { findGamepadComment, GAMEPAD_MARK } from "#runtime/stage/gamepad/project-hints.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { codeHooks } from "../../../lib/editor-hooks/code.ts";

/** Does to the stage's comments what the code area does, so that all who follow them hear of it. */
function edit(vm: VirtualMachine, event: { type: string; commentId: string; [name: string]: unknown }): void {
  const stage = vm.runtime.getTargetForStage()!;
  stage.blocks.blocklyListen(event);
  const comment = stage.comments[event.commentId];
  // What the user has done to scripts before can still be undone.
  const shown = { ...event, xml: comment && commentToXml(comment) };
  codeHooks.showEditsOfOthers(stage.id, [shown]);
}

/** Keeps the mappings in the project, below a text for who reads the comment. */
export function storeGamepadComment(vm: VirtualMachine, header: string, settings: object): void {
  const text = `${header}\n${JSON.stringify(settings)}${GAMEPAD_MARK}`;
  const comment = findGamepadComment(vm);
  if (comment) {
    if (comment.text !== text) edit(vm, { type: "comment_change", commentId: comment.id, newContents: { text } });
    return;
  }
  const box = { xy: { x: 50, y: 50 }, width: 350, height: 150 };
  edit(vm, { type: "comment_create", commentId: String(Math.random()), text, ...box });
}

export function removeGamepadComment(vm: VirtualMachine): void {
  const comment = findGamepadComment(vm);
  if (comment) edit(vm, { type: "comment_delete", commentId: comment.id });
}
