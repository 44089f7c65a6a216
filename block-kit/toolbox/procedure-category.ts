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

/** The button that makes custom blocks, the return block once it is enabled, and a call of each custom block. */
export function procedureCategory(workspace: Blockly.WorkspaceSvg & { procedureReturnsEnabled_?: boolean }): Element[] {
  const result = [button(Blockly.Msg.NEW_PROCEDURE, "CREATE_PROCEDURE")];
  if (workspace.procedureReturnsEnabled_) {
    const docs = "OPEN_RETURN_DOCS";
    const hasDocs = workspace.getFlyout()?.getWorkspace().getButtonCallback(docs);
    if (hasDocs) result.push(button(Blockly.Msg.PROCEDURES_DOCS, docs));
    result.push(elementOf(paletteBlock("procedures_return")));
  }
  // Of several with the same code the oldest runs, and a call of another one would lead its values nowhere.
  const prototypes = new Map<string, Element>();
  for (const block of workspace.getBlocksByType("procedures_prototype")) {
    const prototype = block.mutationToDom?.() as Element | null;
    const code = prototype?.getAttribute("proccode") ?? "";
    if (prototype && !prototypes.has(code)) prototypes.set(code, prototype);
  }
  const codes = [...prototypes.keys()].sort((one, other) => one.localeCompare(other));
  return [...result, ...codes.map((code) => callOf(prototypes.get(code)!))];
}
