import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import type { Kit } from "#block-kit/kit.ts";
import { element } from "#block-kit/xml-element.ts";
import { valueShadowFields } from "#runtime/blocks/catalog.ts";
import type { NewShadow, SwitchEntry } from "./switch-table.ts";

/** Makes a block out of the XML of another one, in whose inputs there is nothing but shadows. */
function rewrite(xml: Element, entry: SwitchEntry): void {
  if (entry.opcode) xml.setAttribute("type", entry.opcode);
  for (const child of [...xml.children]) {
    const name = child.getAttribute("name") ?? "";
    if (entry.splitInputs?.includes(name)) child.remove();
    const shadowType = entry.remapShadowType?.[name];
    if (shadowType) {
      child.firstElementChild?.setAttribute("type", shadowType);
      child.firstElementChild?.firstElementChild?.setAttribute("name", valueShadowFields[shadowType]!);
    }
    const value = entry.mapFieldValues?.[name]?.[child.textContent ?? ""];
    if (value !== undefined) child.textContent = value;
    const newName = entry.remapInputName?.[name];
    if (newName) child.setAttribute("name", newName);
  }
  const mutation = [...xml.children].find(({ localName }) => localName === "mutation");
  for (const [name, value] of Object.entries(entry.mutate ?? {})) mutation?.setAttribute(name, value);
  for (const [name, shadow] of Object.entries(entry.createInputs ?? {})) xml.append(makeInput(name, shadow));
}

function makeInput(name: string, { shadowType, value }: NewShadow): Element {
  const [input, shadow] = [element("value", { name }), element("shadow", { type: shadowType })];
  const field = element("field", { name: valueShadowFields[shadowType] });
  field.textContent = typeof value === "function" ? value() : value;
  shadow.append(field);
  input.append(shadow);
  return input;
}

/** What hangs in or below a block. */
interface Held {
  block: BlockSvg;
  /** Null below. */
  name: string | null;
}

/** Takes out whatever the user has put into a block or below it. The last goes first, so that undo puts it back last. */
function release(block: BlockSvg): Held[] {
  const places = [
    ...block.inputList.map(({ name, connection }) => ({ name, connection })),
    { name: null, connection: block.nextConnection },
  ];
  const held = places.toReversed().flatMap(({ name, connection }): Held | [] => {
    const inside = connection?.targetBlock() as BlockSvg | null | undefined;
    if (!inside || inside.isShadow()) return [];
    connection!.disconnect();
    return { block: inside, name };
  });
  return held.reverse();
}

/** Between a block and what no longer hangs on it, in units of the code area. */
const GAP = 24;

/** Where it fits, a block goes back; else it stays where it was, above what is there now. */
function takeBack(made: BlockSvg, { block, name }: Held, entry: SwitchEntry): void {
  const newName = name === null ? null : (entry.remapInputName?.[name] ?? name);
  const place = newName === null ? made.nextConnection : made.getInput(newName)?.connection;
  if (place) (block.outputConnection ?? block.previousConnection).connect(place);
  if (block.getParent()) return;
  // Right below, it would still look attached.
  if (name === null) block.moveBy(0, GAP);
  block.bringToFront();
}

/**
 * Puts another block in the place of one. Its id, its place, and all blocks in and below it stay; what the other one has
 * no room for is left as a loose stack.
 */
export function switchBlock(kit: Kit, block: BlockSvg, entry: SwitchEntry): void {
  if (entry.isNoop) return;
  if (entry.fieldValue !== undefined) {
    block.setFieldValue(entry.fieldValue, "VALUE");
    return;
  }
  const { workspace } = block;
  kit.asWholeStep(workspace, () => {
    const around = (block.outputConnection ?? block.previousConnection)?.targetConnection;
    const held = release(block);
    // Only free blocks have a place in their XML.
    block.unplug(false);
    const xml = kit.Xml.blockToDomWithXY(block);
    rewrite(xml, entry);
    block.dispose(false);
    const made = kit.Xml.domToWorkspaceBlock(xml, workspace);
    if (around) (made.outputConnection ?? made.previousConnection).connect(around);
    for (const each of held) takeBack(made, each, entry);
  });
}
