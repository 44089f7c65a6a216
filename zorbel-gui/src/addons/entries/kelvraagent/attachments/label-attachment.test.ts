/*
 * Checks the labels that block attachments get from their text, using the English messages and one
 * extension block. The first call gives the label, and further calls add dots; text without calls,
 * and attachments of other kinds, keep their name.
 */
import { beforeAll, expect, test } from "vitest";
import type { Kit } from "#block-kit/kit.ts";
import { english } from "#block-kit/messages/english.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../../../lib/addon-hooks.ts";
import { labelWorkspaceAttachment } from "./label-attachment.ts";

// Labels read the messages from a global hook. Vitest runs the returned function after the tests,
// which puts the earlier value back.
beforeAll(() => {
  const { blockly } = AddonHooks;
  AddonHooks.blockly = { Msg: english } as Kit;
  return () => {
    AddonHooks.blockly = blockly;
  };
});

const blocks = [{ info: { opcode: "clear", text: "erase all" } }];
/**
 * Extension id and opcode are joined for the lookup, so this block is found as "pen_clear".
 */
const vm = { runtime: { _blockInfo: [{ id: "pen", blocks }] } } as unknown as VirtualMachine;

test.each([
  ["motion.movesteps({ STEPS: 10 });", "move steps"],
  ["event.whenflagclicked(() => {\n    looks.show();\n});", "when ⚑ clicked..."],
  ["pen.clear();", "erase all"],
  ['procedures.call({ $mutation: {"proccode":"jump %n high"}, $args: [5] });', "jump high"],
  ['data.variable({ $field_VARIABLE: "score" });', "score"],
  ["lost.block();", "lost_block"],
  ["// nothing", "workspace-ucf"],
])("labels %j as %j", (content, label) => {
  const attachment = { id: "1", name: "workspace-ucf", kind: "workspace-ucf", content } as const;
  expect(labelWorkspaceAttachment(attachment, vm)).toBe(label);
  expect(labelWorkspaceAttachment({ ...attachment, kind: "text-file" }, vm)).toBe("workspace-ucf");
});
