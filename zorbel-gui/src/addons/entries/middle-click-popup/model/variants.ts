import type { VirtualMachine } from "#runtime/vm.ts";
import { type BlockPart, type MenuSlot, type ShapeKind, shapes } from "./block-types.ts";

/** A block of the palette, or one of several that it can be. */
export interface Variant {
  parts: readonly BlockPart[];
  /** Where it differs from that of the block. */
  shape?: ShapeKind;
}

const isMenu = (part: BlockPart): part is MenuSlot => typeof part === "object" && part.kind === "menu";

/** The same menu with other entries. */
const withValues = (menu: MenuSlot, values: MenuSlot["values"], isRound = menu.isRound): MenuSlot => ({
  ...menu,
  values,
  defaultValue: values[0] ?? null,
  isRound,
});

const ofStage = ["backdrop #", "backdrop name", "volume"];
const ofSprite = ["x position", "y position", "direction", "costume #", "costume name", "size", "volume"];

/** "[x position] of [Pip]": what can be read depends on whose it is, so there is one for each sprite and the stage. */
function propertiesOf(parts: readonly BlockPart[], { runtime }: VirtualMachine): Variant[] {
  const [property, object] = [false, true].map((isRound) =>
    parts.filter(isMenu).find((menu) => menu.isRound === isRound),
  ) as [MenuSlot, MenuSlot];
  return object.values.map((owner) => {
    const isStage = owner.value === "_stage_";
    const target = isStage ? runtime.getTargetForStage() : runtime.getSpriteTargetByName(owner.value);
    const variables = target?.getAllVariableNamesInScopeByType("", true) ?? [];
    const fixed = (isStage ? ofStage : ofSprite).flatMap((name) =>
      property.values.filter(({ value }) => value === name),
    );
    const values = [...variables.map((name) => ({ value: name, string: name })), ...fixed];
    const replaced = new Map<BlockPart, BlockPart>([
      [property, withValues(property, values)],
      [object, withValues(object, [owner], isStage)],
    ]);
    return { parts: parts.map((part) => replaced.get(part) ?? part) };
  });
}

/** After "stop [other scripts in sprite]" the script goes on. */
function stops(parts: readonly BlockPart[]): Variant[] {
  const goesOn = ({ value }: { value: string }) => value.startsWith("other scripts");
  const only = (keep: (option: { value: string }) => boolean) =>
    parts.map((part) => (isMenu(part) ? withValues(part, part.values.filter(keep)) : part));
  return [
    { parts: only((option) => !goesOn(option)), shape: shapes.End },
    { parts: only(goesOn), shape: shapes.Stack },
  ];
}

const special: Readonly<Record<string, (parts: readonly BlockPart[], vm: VirtualMachine) => Variant[]>> = {
  sensing_of: propertiesOf,
  control_stop: stops,
};

export const variantsOf = (opcode: string, parts: readonly BlockPart[], vm: VirtualMachine): Variant[] =>
  special[opcode]?.(parts, vm) ?? [{ parts }];
