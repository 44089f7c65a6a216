import type { BlockUtility } from "../engine/block-utility.ts";
import type { BlockArguments } from "../engine/plan.ts";
import type { BlockPackage } from "../engine/scripts.ts";
import { toBoolean } from "../util/cast.ts";

/** Runs the custom block, or the editor's own block of that code. A missing one does nothing. */
function call(code: string, args: BlockArguments, util: BlockUtility): unknown {
  const { thread, runtime } = util;
  const parameters = thread.blockContainer.getProcedureParameters(code, args.mutation);
  if (!parameters) return undefined;
  const addon = runtime.getAddonBlock(code);
  const { names, ids, defaults } = parameters;
  if (addon) {
    return addon.callback(Object.fromEntries(names.map((name, i) => [name, args[ids[i]!] ?? defaults[i]])), util);
  }
  const values = new Map<string, unknown>();
  for (let i = 0; i < names.length; i++) values.set(names[i]!, args[ids[i]!] ?? defaults[i] ?? "");
  util.startProcedure(code, values);
  return undefined;
}

export const procedureBlocks: BlockPackage = {
  primitives: {
    procedures_call: (args, util) => call(String(args.mutation?.proccode ?? ""), args, util),
    procedures_call_with_return: (args, util) => call(String(args.PROCEDURE ?? ""), args, util),
    procedures_return: ({ VALUE }, { thread }) => thread.leaveProcedure(VALUE),
    argument_reporter_string_number: ({ VALUE }, { thread }) => thread.peekStackFrame()?.params?.get(VALUE) ?? 0,
    argument_reporter_boolean: ({ VALUE }, { thread }) => toBoolean(thread.peekStackFrame()?.params?.get(VALUE)),
  },
};
