import { catalogEntry, menuShadows } from "#runtime/blocks/catalog.ts";
import { isRecord, type StoredBlock, type StoredInput, type StoredProject } from "#runtime/serialise/stored.ts";

/** Blocks that put a variable on the stage, where players read its name. */
const showsName = new Set(["data_showvariable", "data_showlist"]);

const builtinProperties = new Set(catalogEntry("sensing_of")!.menus.PROPERTY!.values);

const blocksOf = ({ targets }: StoredProject): StoredBlock[] =>
  targets.flatMap(({ blocks = {} }) => Object.values(blocks).filter((block): block is StoredBlock => isRecord(block)));

const fieldOf = (block: StoredBlock, name: string): string => String(block.fields?.[name]?.[0] ?? "");

/** Whether some script works out at run time which sprite it means. */
function namesSpritesByText(project: StoredProject): boolean {
  const menuIds = new Set<string>();
  for (const { blocks = {} } of project.targets) {
    for (const [id, block] of Object.entries(blocks)) {
      if (isRecord(block) && Object.hasOwn(menuShadows, (block as StoredBlock).opcode)) menuIds.add(id);
    }
  }
  return blocksOf(project).some(({ inputs = {}, opcode }) =>
    Object.entries(inputs).some(([name, input]: [string, StoredInput]) => {
      const slot = input[1];
      return catalogEntry(opcode)?.menus[name]?.from === "sprites" && !(typeof slot === "string" && menuIds.has(slot));
    }),
  );
}

/** New names for those that may go. Equal names stay equal, since blocks look variables up by them. */
function makeNames(names: Iterable<string>, prefix: string, taken: ReadonlySet<string>): Map<string, string> {
  const made = new Map<string, string>();
  let number = 0;
  for (const name of names) {
    if (made.has(name)) continue;
    do number++;
    while (taken.has(prefix + number));
    made.set(name, prefix + number);
  }
  return made;
}

/**
 * A copy of the project in which sprites, variables and lists have names that say nothing. Those that players see, that
 * servers know or that `customScript` mentions stay as they are; so do all when extensions may look for them, those of
 * the project or of the page.
 */
export function hideNames(
  original: StoredProject,
  customScript: string,
  pageExtensions: readonly string[],
): StoredProject {
  const project = structuredClone(original);
  const { monitors = [], targets } = project;
  if (pageExtensions.length > 0 || Object.keys(project.extensionURLs ?? {}).length > 0) return project;

  const blocks = blocksOf(project);
  const variables = targets.flatMap(({ lists = {}, variables = {} }) => [
    ...Object.values(variables),
    ...Object.values(lists),
  ]);
  const idsAndNames = targets.flatMap(({ lists = {}, variables = {} }) =>
    [...Object.entries(variables), ...Object.entries(lists)].map(([id, [name]]) => [id, String(name)] as const),
  );
  const visible = monitors.filter((monitor) => monitor.visible);
  const seen = new Set([
    ...builtinProperties,
    ...variables.filter(([, , isCloud]) => isCloud).map(([name]) => name),
    ...visible.flatMap(({ params = {} }) => Object.values(params).map(String)),
    ...blocks
      .filter(({ opcode }) => showsName.has(opcode))
      .flatMap((block) => [fieldOf(block, "VARIABLE"), fieldOf(block, "LIST")]),
  ]);
  const mayGo = (name: string) => !seen.has(name) && !customScript.includes(name);
  const allNames = new Set([...variables.map(([name]) => String(name)), ...targets.map(({ name }) => name)]);
  const variableNames = makeNames(variables.map(([name]) => String(name)).filter(mayGo), "v", allNames);

  // Ids may have been made out of names.
  const hiddenIds = idsAndNames.filter(([, name]) => variableNames.has(name)).map(([id]) => id);
  const variableIds = makeNames(hiddenIds, "i", new Set(idsAndNames.map(([id]) => id)));

  const spritesOnStage = new Set(visible.map(({ spriteName }) => spriteName));
  const sprites = targets.filter(
    ({ isStage, name }) => !isStage && !spritesOnStage.has(name) && !customScript.includes(name),
  );
  const spriteNames = makeNames(namesSpritesByText(project) ? [] : sprites.map(({ name }) => name), "s", allNames);

  const renameVariable = (name: unknown) => variableNames.get(String(name)) ?? name;
  const renameId = <Id>(id: Id) => (variableIds.get(String(id)) as Id | undefined) ?? id;
  const renameSprite = (name: unknown) => spriteNames.get(String(name)) ?? name;
  for (const variable of variables) variable[0] = renameVariable(variable[0]) as string;
  const renameKeys = <Value>(record: Record<string, Value>) =>
    Object.fromEntries(Object.entries(record).map(([id, value]) => [renameId(id), value]));
  for (const target of targets) {
    if (!target.isStage) target.name = renameSprite(target.name) as string;
    if (target.variables) target.variables = renameKeys(target.variables);
    if (target.lists) target.lists = renameKeys(target.lists);
  }
  for (const block of blocks) {
    for (const [name, field] of Object.entries(block.fields ?? {})) {
      if (name === "VARIABLE" || name === "LIST") {
        field[0] = renameVariable(field[0]);
        field[1] = renameId(field[1]);
      } else if (block.opcode === "sensing_of" && name === "PROPERTY") field[0] = renameVariable(field[0]);
      else {
        const menu = Object.hasOwn(menuShadows, block.opcode)
          ? menuShadows[block.opcode]!.menu
          : catalogEntry(block.opcode)?.menus[name];
        if (menu?.from === "sprites" && !menu.values.includes(String(field[0]))) field[0] = renameSprite(field[0]);
      }
    }
    // Simple blocks in slots are lists: their name stands second.
    for (const input of Object.values(block.inputs ?? {})) renamePrimitives(input.slice(1), renameVariable, renameId);
  }
  for (const { blocks = {} } of targets) renamePrimitives(Object.values(blocks), renameVariable, renameId);
  for (const monitor of monitors) {
    monitor.id = renameId(monitor.id);
    if (monitor.spriteName) monitor.spriteName = renameSprite(monitor.spriteName) as string;
    for (const [name, value] of Object.entries(monitor.params ?? {})) monitor.params![name] = renameVariable(value);
  }
  return project;
}

const VARIABLE_CODE = 12;
const LIST_CODE = 13;

function renamePrimitives(
  slots: readonly unknown[],
  renameVariable: (name: unknown) => unknown,
  renameId: (id: unknown) => unknown,
): void {
  for (const slot of slots) {
    if (!Array.isArray(slot) || (slot[0] !== VARIABLE_CODE && slot[0] !== LIST_CODE)) continue;
    slot[1] = renameVariable(slot[1]);
    slot[2] = renameId(slot[2]);
  }
}
