/*
 * Describes blocks in one uniform shape, BlockMetadata, whether they come from the catalogue, a
 * loaded extension or the speech input table. getBlockInfo takes a name in loose spelling,
 * resolves it to an opcode and passes it to describe, which starts from a blank record and lets
 * fromCatalog or fromExtension fill in its fields, inputs and substacks. Nothing is cached:
 * extensions, targets and menus are read from the runtime at each call, so answers follow the
 * project as it changes. Being known and being usable are kept apart, and missingExtension reports
 * the gap between them.
 */
import { english, menuText } from "#block-kit/messages/english.ts";
import {
  type BlockMenu,
  blockCatalog,
  catalogEntry,
  type MenuSource,
  projectOpcode,
  variableFieldTypes,
} from "#runtime/blocks/catalog.ts";
import type { Runtime } from "#runtime/engine/runtime.ts";
import type { BlockInfo } from "#runtime/extensions/api.ts";
import { valueShadows } from "#runtime/extensions/palette.ts";
import { customFieldOf, type ExtensionRecord, type MenuRecord } from "#runtime/extensions/records.ts";
import type { Target } from "#runtime/model/target.ts";
import { _isInternalShadowOpcode } from "../ucf/names.ts";
import type { BlockMetadata, FieldMeta, InputMeta, MenuOption, UcfBlockType } from "../ucf/types.ts";
import { unknownBlock } from "../ucf/types.ts";
import { AllBlockInfo, BlockSearchAliases, englishLabel, extensionMenuTexts } from "./labels.ts";
import { normalizeOpcodeKey, opcodeAliases } from "./opcodes.ts";
import { speechInput } from "./speech-input.ts";

/**
 * Names the parts of the runtime that are read here, so a small object with these members is
 * enough to build a BlockKnowledge.
 */
type KnownRuntime = Pick<Runtime, "_blockInfo" | "_primitives" | "getEditingTarget" | "getTargetForStage" | "targets">;

/**
 * Categories whose blocks work without loading anything. For other catalogue entries isUsable
 * treats the category as the id of an extension.
 */
const coreCategories = new Set(
  "motion looks sound events control sensing operators variables lists myBlocks".split(" "),
);

/**
 * "music_setTempo" gives "music". Expects an opcode with an underscore after the extension's id.
 */
const extensionOf = (opcode: string): string => opcode.slice(0, opcode.indexOf("_"));

/** Numbers as numbers, which is how models write them. */
const plainValue = (text: string): string | number => (String(Number(text)) === text ? Number(text) : text);

const shadowTypes: Readonly<Record<string, string>> = {
  math_angle: "angle",
  note: "note",
  text: "string",
  colour_picker: "color",
};

/** What is known about blocks: those of the core and the built-in extensions by the catalogue, others by themselves. */
export class BlockKnowledge {
  /**
   * Without a runtime the catalogue can still be described; menus then show their fixed values
   * without names from a project.
   */
  constructor(private readonly runtime: KnownRuntime | undefined) {}

  private get extensions(): readonly ExtensionRecord[] {
    return (this.runtime?._blockInfo ?? []) as readonly ExtensionRecord[];
  }

  private loadedBlock(opcode: string): { record: ExtensionRecord; info: BlockInfo } | undefined {
    for (const record of this.extensions) {
      // Extensions store opcodes without their id, while projects use both: "pick" in the
      // extension "shop" is "shop_pick". Entries of the block list that have no opcode are passed
      // over.
      const block = record.blocks.find(({ info }) => info.opcode && `${record.id}_${info.opcode}` === opcode);
      if (block) return { record, info: block.info as BlockInfo };
    }
    return undefined;
  }

  /** Whether scripts can hold the block now: an extension has to be loaded first. */
  isUsable(opcode: string): boolean {
    const entry = Object.hasOwn(blockCatalog, opcode) ? blockCatalog[opcode] : undefined;
    // For a catalogue block the category settles the matter, even though its metadata can be given
    // before the extension is loaded.
    if (entry) return coreCategories.has(entry.category) || this.extensions.some(({ id }) => id === entry.category);
    // Blocks outside the catalogue are usable when a loaded extension lists them, or when the
    // runtime has a function registered under the opcode.
    return this.loadedBlock(opcode) !== undefined || Object.hasOwn(this.runtime?._primitives ?? {}, opcode);
  }

  _isKnownOpcode(opcode: string): boolean {
    if (opcode === "") return false;
    // Wider than isUsable: a catalogue block of an extension that is not loaded yet is known here
    // but not usable.
    return (
      catalogEntry(opcode) !== undefined || Object.hasOwn(speechInput, projectOpcode(opcode)) || this.isUsable(opcode)
    );
  }

  /** Every opcode that can be found, with a label: built-in ones first, then those of loaded extensions. */
  _getAllBlockIds(): Map<string, string> {
    const all = new Map<string, string>();
    for (const [opcode, { hidden }] of Object.entries(blockCatalog)) {
      // Hidden blocks are listed just when they have a label in AllBlockInfo and are not internal
      // shadows, which scripts do not hold as blocks of their own.
      if (hidden && (!AllBlockInfo[opcode] || _isInternalShadowOpcode(opcode))) continue;
      all.set(opcode, AllBlockInfo[opcode] ?? englishLabel(opcode) ?? opcode);
    }
    for (const [opcode, { text }] of Object.entries(speechInput)) all.set(opcode, text);
    // Aliases fill gaps and do not overwrite, so an opcode that is already listed keeps its proper
    // label.
    for (const opcode of Object.keys(BlockSearchAliases)) if (!all.has(opcode)) all.set(opcode, opcode);
    for (const { id, blocks } of this.extensions) {
      for (const { info } of blocks) {
        if (!info.opcode) continue;
        const kinds = Object.entries(info.arguments ?? {}).map(([name, { type }]) => `${name}：${type ?? "string"}`);
        // Written in the style of the core's labels: the text "pick [A]" with an untyped argument
        // A becomes "pick [A]（A：string）". If the opcode is already in the map, its label is
        // replaced but its position stays, as a Map keeps the place of the first insertion.
        all.set(`${id}_${info.opcode}`, (info.text ?? "") + (kinds.length ? `（${kinds.join(", ")}）` : ""));
      }
    }
    return all;
  }

  /** The opcode that a name means: another spelling, a dotted call, a shorter name. */
  _resolveOpcodeLookup(name: string): string {
    const text = name.trim();
    // The steps run from strict to loose, so that an exact opcode is not taken for something
    // similar. "pen.clear" fails here and is found as "pen_clear" in the next step.
    if (text === "" || this._isKnownOpcode(text)) return text;
    const dotted = text.replaceAll(".", "_");
    if (this._isKnownOpcode(dotted)) return dotted;
    const key = normalizeOpcodeKey(text);
    const alias = opcodeAliases.get(key);
    if (alias) return alias;
    // The first opcode in map order wins, which favors built-in blocks over those of loaded
    // extensions when both reduce to the same key.
    for (const opcode of this._getAllBlockIds().keys()) if (normalizeOpcodeKey(opcode) === key) return opcode;
    // Last resort: an extension's opcode without its prefix, as in "pick" for "shop_pick". If
    // several extensions have it, the one loaded first is taken. A name that still matches nothing
    // is returned as it is, and getBlockInfo turns it into an error.
    const owner = this.extensions.find(({ blocks }) => blocks.some(({ info }) => info.opcode === text));
    return owner ? `${owner.id}_${text}` : text;
  }

  getBlockInfo(name: unknown): BlockMetadata {
    const asked = String(name ?? "").trim();
    if (asked === "") throw new Error("getBlockInfo: opcode 不能为空");
    const resolved = this._resolveOpcodeLookup(asked);
    const info = this.describe(projectOpcode(resolved));
    if (info.found) return info;
    // The message mentions the resolved spelling just when it differs from what was asked, so the
    // caller can see which guess failed.
    const tried = resolved === asked ? "" : `，已自动尝试 "${resolved}"`;
    throw new Error(`getBlockInfo: 未找到积木 opcode "${asked}"${tried}`);
  }

  /** The same without a search for other spellings, and without an error. Menus show what there is for a target. */
  describe(opcode: string, target = this.runtime?.getEditingTarget() ?? undefined): BlockMetadata {
    const info = unknownBlock(opcode);
    // Looked up even for catalogue blocks, because a loaded extension can lend them its menu texts
    // and its own label.
    const loaded = this.loadedBlock(opcode);
    const known = Object.hasOwn(blockCatalog, opcode);
    const speech = loaded || !Object.hasOwn(speechInput, opcode) ? undefined : speechInput[opcode];
    // The catalogue comes first, then the loaded extension, then the speech table. A block with
    // nothing but a registered function matches none of these: it counts as found below, but its
    // slots stay blank.
    if (known) this.fromCatalog(info, target, loaded?.record.menuInfo);
    else if (loaded) this.fromExtension(info, loaded.record, loaded.info);
    else if (speech) Object.assign(info, speech);
    info.found =
      known || loaded !== undefined || speech !== undefined || Object.hasOwn(this.runtime?._primitives ?? {}, opcode);
    // Comes after the filling on purpose: the text of the loaded extension replaces the one that
    // fromCatalog has set.
    if (loaded) Object.assign(info, { extensionId: loaded.record.id, text: loaded.info.text });
    info.type = info.blockType;
    // Derived from the finished fields, so it must follow the branches above. Without any menu the
    // property is not set, and readers have to supply a default.
    const menus = menusOf(info);
    if (Object.keys(menus).length) info.menus = menus;
    return info;
  }

  private fromCatalog(
    info: BlockMetadata,
    target: Target | undefined,
    loadedMenus: Readonly<Record<string, MenuRecord>> = {},
  ): void {
    const { opcode } = info;
    const entry = blockCatalog[opcode]!;
    info.blockType = entry.kind;
    info.text = AllBlockInfo[opcode] ?? englishLabel(opcode);
    for (const { name, value } of entry.fields) {
      const type = variableFieldTypes[name];
      const menu = entry.menus[name];
      // The same test as in slotsOf, so that a label and the metadata agree on which fields hold
      // variables, lists or broadcasts.
      const isData = type !== undefined && menu?.from !== undefined;
      info.fields[name] = {
        type: isData ? { "": "variable", list: "list", broadcast_msg: "broadcast" }[type] : "string",
        menu: menu ? name : null,
        defaultValue: menu ? value || undefined : "argumentName",
        ...(menu
          ? { menuType: "non_placeable", menuOptions: this.options(name, menu, target, loadedMenus[name]) }
          : {}),
      };
    }
    for (const { name, accepts, shadow } of entry.inputs) {
      const menu = entry.menus[name];
      if (accepts === "statement") {
        // Other statement inputs are no place for a script and are left out of the description
        // altogether.
        if (!name.startsWith("SUBSTACK")) continue;
        // Recorded in both places: substacks keeps the order, and inputs gives the type. Code that
        // walks the inputs has to skip these names if it treats them separately, as
        // _buildBlockUsage does.
        info.substacks.push(name);
        info.inputs[name] = { type: "substack", menu: null };
      } else if (menu && shadow) {
        // Menu texts are keyed by the menu's name, which may differ from the input's. A shadow
        // opcode "music_menu_DRUM" gives "DRUM"; one without "_menu_" and a name behind it falls
        // back to the input's name.
        const menuName = /_menu_(.+)$/.exec(shadow.opcode)?.[1] ?? name;
        const isNumber = opcode.startsWith("music_");
        // An input with a menu is filed under fields, although a reporter can be dropped there;
        // "placeable" and the shadow mark the difference from a true field.
        info.fields[name] = {
          type: name === "BROADCAST_INPUT" ? "broadcast" : isNumber ? "number" : "string",
          menu: menuName,
          defaultValue: isNumber ? plainValue(shadow.value) : shadow.value || undefined,
          menuType: "placeable",
          menuOptions: this.options(menuName, menu, target, loadedMenus[menuName]),
          shadow,
        };
      } else {
        // A shadow outside shadowTypes, or none at all, makes the slot a number.
        const type = accepts === "boolean" ? "boolean" : (shadowTypes[shadow?.opcode ?? ""] ?? "number");
        // Text slots keep their default as a string, so "10" stays "10"; in other slots it becomes
        // the number 10. A text that would change on the way, such as "010", is left alone.
        const defaultValue = shadow && (type === "string" ? shadow.value : plainValue(shadow.value));
        info.inputs[name] = { type, menu: null, ...(shadow ? { defaultValue, shadow } : {}) };
      }
    }
  }

  private fromExtension(info: BlockMetadata, record: ExtensionRecord, block: BlockInfo): void {
    // Block types that are not in this table, loops and conditionals among them, are treated as
    // commands.
    const kinds: Record<string, UcfBlockType> = { hat: "hat", event: "hat", reporter: "reporter", Boolean: "boolean" };
    info.blockType = kinds[block.blockType] ?? "command";
    if (block.isTerminal) info.isTerminal = true;
    for (const [name, { type = "string", menu, defaultValue }] of Object.entries(block.arguments)) {
      // Images are decoration in the block's text and take no value.
      if (type === "image") continue;
      const source = menu === undefined ? undefined : record.menuInfo[menu];
      // Without a menu, or with a menu name that the extension does not define, the argument is an
      // ordinary input.
      if (!source) {
        info.inputs[name] = {
          type: type.toLowerCase(),
          menu: null,
          defaultValue,
          ...valueShadow(record, block.arguments[name]!.type ?? "", defaultValue),
        };
        continue;
      }
      // Asks the extension for its entries now, so a menu made by a function shows its present
      // state.
      const options = source.options();
      const first = defaultValue ?? options[0]?.[1];
      const field: FieldMeta = {
        type: type.toLowerCase(),
        menu: menu!,
        defaultValue: first,
        menuType: source.acceptReporters ? "placeable" : "non_placeable",
        menuOptions: options.map(([text, value]) => ({ text, value })),
      };
      if (source.acceptReporters) {
        // A menu that accepts reporters sits in the block as a shadow of its own, here
        // "shop_menu_fruit" for the menu "fruit" of "shop". Without acceptReporters it is a plain
        // field and needs none.
        field.shadow = { opcode: `${record.id}_menu_${menu}`, field: menu!, value: String(first ?? "") };
      }
      info.fields[name] = field;
    }
    const hasMouths = block.blockType === "loop" || block.blockType === "conditional";
    // Counts from 1 because the first mouth has no number: a branchCount of 2 gives SUBSTACK and
    // SUBSTACK2. Loops and conditionals without a count get one mouth, other blocks none.
    for (let i = 1; i <= (hasMouths ? (block.branchCount ?? 1) : 0); i++) {
      const name = i === 1 ? "SUBSTACK" : `SUBSTACK${i}`;
      info.substacks.push(name);
      info.inputs[name] = { type: "substack", menu: null };
    }
  }

  /** Fixed values, then what the project has at the moment. */
  private options(
    menu: string,
    { values, from }: BlockMenu,
    target: Target | undefined,
    loaded: MenuRecord | undefined,
  ): MenuOption[] {
    const names = menu === "PROPERTY" ? this.variablesOfAll(values) : from ? this.names(from, target) : [];
    // Options come as text and value; the pairs are turned round to find the text for a stored
    // value.
    const shown = new Map(loaded?.options().map(([text, value]) => [value, text]));
    // The wording of a loaded extension goes first, then the handwritten texts, then the English
    // messages.
    const textOf = (value: string) =>
      shown.get(value) ?? extensionMenuTexts[menu]?.[value] ?? menuText(english, menu, value);
    return [
      ...values.map((value) => ({ text: textOf(value), value })),
      ...names.map((name) => ({ text: name, value: name })),
    ];
  }

  /** "[x position] of [Sprite1]" also reads the variables of whoever is chosen there. */
  private variablesOfAll(properties: readonly string[]): string[] {
    const originals = this.runtime?.targets.filter(({ isOriginal }) => isOriginal) ?? [];
    const names = originals.flatMap((each) => each.getAllVariableNamesInScopeByType("", true));
    // Several sprites may have variables of the same name, and one may be called like a built-in
    // property. Each name is offered once, and the property keeps its place among the fixed
    // values.
    return [...new Set(names)].filter((name) => !properties.includes(name));
  }

  /**
   * Sprite-bound lists need a target and are empty without one, whereas backdrops and messages
   * come from the stage whichever target is chosen. There is no default branch, so a new
   * MenuSource needs its own case.
   */
  private names(source: MenuSource, target: Target | undefined): string[] {
    const { runtime } = this;
    const stage = runtime?.getTargetForStage();
    switch (source) {
      case "sprites":
        return (
          runtime?.targets
            .filter((each) => each.isOriginal && !each.isStage && each !== target)
            .map((each) => each.getName()) ?? []
        );
      case "costumes":
        return target?.getCostumes().map(({ name }) => name) ?? [];
      case "backdrops":
        return stage?.getCostumes().map(({ name }) => name) ?? [];
      case "sounds":
        return target?.getSounds().map(({ name }) => name) ?? [];
      case "messages":
        return stage?.getAllVariableNamesInScopeByType("broadcast_msg") ?? [];
      case "variables":
        return target?.getAllVariableNamesInScopeByType("") ?? [];
      case "lists":
        return target?.getAllVariableNamesInScopeByType("list") ?? [];
    }
  }

  /** Blocks of an extension that is known and not loaded. */
  missingExtension(opcode: string): string | null {
    // Null covers two cases, an unknown opcode and a block that already works, so it does not
    // prove that the block exists.
    if (!this._isKnownOpcode(opcode) || this.isUsable(opcode)) return null;
    // Outside the catalogue just speech blocks get this far, and their extension is read from the
    // opcode's prefix.
    return catalogEntry(opcode)?.category ?? extensionOf(projectOpcode(opcode));
  }
}

function valueShadow(record: ExtensionRecord, type: string, value: unknown): Pick<InputMeta, "shadow"> {
  // A field type defined by the extension itself wins over the standard ones, and its single name
  // serves as both opcode and field. A type found in neither table gets no shadow.
  const own = Object.hasOwn(record.customFieldTypes, type) ? customFieldOf(record.id, type) : undefined;
  const [opcode, field] = own ? [own, own] : (valueShadows[type] ?? []);
  return opcode && field ? { shadow: { opcode, field, value: String(value ?? "") } } : {};
}

function menusOf({ fields }: BlockMetadata): NonNullable<BlockMetadata["menus"]> {
  const menus: NonNullable<BlockMetadata["menus"]> = {};
  for (const [sourceName, { menu, menuOptions: options = null, menuType = "non_placeable" }] of Object.entries(
    fields,
  )) {
    if (!menu) continue;
    // Fields that share a menu share one entry: the first sets its type and options, and each adds
    // itself to sources.
    menus[menu] ??= { menuType, options, sources: [] };
    menus[menu].sources.push({ sourceType: "field", sourceName });
  }
  return menus;
}
