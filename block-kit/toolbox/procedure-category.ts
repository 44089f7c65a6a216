import * as Blockly from "blockly/core";
import { argumentKinds, parseList } from "../procedures/code.ts";
import { paletteBlock } from "../toolbox-xml.ts";
import { button, elementOf } from "./data-category.ts";

const callAttributes = ["proccode", "argumentids", "warp", "isreporter"];

/** The slot that an argument of a procedure code gets in the palette. */
const shadows: Record<string, string> = {
  s: '<shadow type="text"><field name="TEXT"/></shadow>',
  n: '<shadow type="math_number"><field name="NUM"/></shadow>',
};

/** A call of the custom block that `prototype` describes, its text slots filled with empty shadows. */
function callOf(prototype: Element): Element {
  const call = elementOf('<block type="procedures_call"><mutation/></block>');
  const mutation = call.firstElementChild as Element;
  for (const name of callAttributes) {
    const value = prototype.getAttribute(name);
    if (value !== null) mutation.setAttribute(name, value);
  }
  const kinds = argumentKinds(prototype.getAttribute("proccode") ?? "");
  for (const [index, id] of parseList(prototype.getAttribute("argumentids")).entries()) {
    const shadow = shadows[kinds[index]];
    if (!shadow) continue;
    const input = elementOf(`<value>${shadow}</value>`);
    input.setAttribute("name", id);
    call.append(call.ownerDocument.importNode(input, true));
  }
  return call;
}

/** The button that makes custom blocks, the return block once it is enabled, and a call of each definition. */
export function procedureCategory(workspace: Blockly.WorkspaceSvg & { procedureReturnsEnabled_?: boolean }): Element[] {
  const result = [button(Blockly.Msg.NEW_PROCEDURE, "CREATE_PROCEDURE")];
  if (workspace.procedureReturnsEnabled_) {
    const docs = "OPEN_RETURN_DOCS";
    const hasDocs = workspace.getFlyout()?.getWorkspace().getButtonCallback(docs);
    if (hasDocs) result.push(button(Blockly.Msg.PROCEDURES_DOCS, docs));
    result.push(elementOf(paletteBlock("procedures_return")));
  }
  const prototypes = workspace
    .getBlocksByType("procedures_prototype")
    .flatMap((block) => (block.mutationToDom?.() as Element | null) ?? [])
    .sort((one, other) => (one.getAttribute("proccode") ?? "").localeCompare(other.getAttribute("proccode") ?? ""));
  return [...result, ...prototypes.map(callOf)];
}
