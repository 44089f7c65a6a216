import * as Blockly from "blockly/core";
import { kit } from "../kit.ts";
import { widthInFont } from "../render/text-width.ts";
import type { Toolbox } from "./toolbox.ts";

declare module "../kit.ts" {
  interface Kit {
    CategoryMenu: typeof CategoryMenu;
    Category: typeof Category;
  }
}

/** Categories that are no extension. */
const builtIn = new Set(
  ["motion", "looks", "sound", "events", "control", "sensing", "operators"].concat("variables", "lists", "myBlocks"),
);

const make = (className: string, parent?: Element | null): HTMLElement => {
  const element = document.createElement("div");
  element.className = className;
  parent?.append(element);
  return element;
};

/** What the column leaves for a word, in pixels, but one: a word that just fits may be set a little wider than measured. */
const WORD_ROOM = 54;
/** Smaller letters are hard to read; longer words break. */
const SMALLEST = 0.75;

/** Makes a name smaller whose longest word would break. Soft hyphens say where it may. */
function fitLabel(label: HTMLElement): void {
  const { fontFamily, fontSize, fontWeight } = getComputedStyle(label);
  if (!fontSize) return;
  const font = `${fontWeight} ${fontSize} ${fontFamily}`;
  const longest = Math.max(...label.textContent!.split(/[\s\u00ad-]+/).map((word) => widthInFont(font, word)));
  if (longest <= WORD_ROOM) return;
  label.style.fontSize = `${Number.parseFloat(fontSize) * Math.max(SMALLEST, WORD_ROOM / longest)}px`;
}

/** One category of the column: a coloured bubble or the extension's icon, and its name. */
export class Category {
  readonly id: string;
  readonly name: string;
  readonly custom: string | null;
  /** Neither an extension nor made by the user. */
  readonly isBuiltIn: boolean;
  iconURI_: string | null;
  bubble_: HTMLElement | null = null;
  item_: HTMLElement | null = null;
  private readonly colour: string;
  private readonly border: string;

  constructor(
    readonly parent_: CategoryMenu,
    readonly row_: HTMLElement,
    element: Element,
  ) {
    this.id = element.getAttribute("id") ?? "";
    this.name = Blockly.utils.parsing.replaceMessageReferences(element.getAttribute("name") ?? "");
    this.custom = element.getAttribute("custom");
    this.isBuiltIn = builtIn.has(this.id);
    this.iconURI_ = element.getAttribute("iconURI");
    this.colour = element.getAttribute("colour") ?? "";
    this.border = element.getAttribute("secondaryColour") ?? this.colour;
    this.createDom();
  }

  createDom(): void {
    const { row_: row } = this;
    row.dataset.categoryId = this.id;
    if (!this.isBuiltIn && !this.id.startsWith("customToolbox-")) row.dataset.extensionId = this.id;
    row.tabIndex = 0;
    row.setAttribute("role", "button");
    const item = make(`zorbelCategoryMenuItem zorbelCategoryId-${this.id}`, row);
    if (this.iconURI_) {
      const address = this.iconURI_.replace(/["\\\n]/g, (character) => encodeURIComponent(character));
      make("zorbelCategoryItemIcon", item).style.backgroundImage = `url("${address}")`;
    } else {
      this.bubble_ = make("zorbelCategoryItemBubble", item);
      this.bubble_.style.backgroundColor = this.colour;
      this.bubble_.style.borderColor = this.border;
    }
    const name = document.createElement("bdi");
    name.textContent = this.name;
    make("zorbelCategoryMenuItemLabel", item).append(name);
    this.item_ = item;
    const select = () => this.parent_.toolbox_.setSelectedItem(this);
    row.addEventListener("click", select);
    row.addEventListener("keydown", (event) => {
      if (event.target !== row || (event.key !== "Enter" && event.key !== " ")) return;
      select();
      event.preventDefault();
    });
  }

  setSelected(selected: boolean): void {
    this.item_?.classList.toggle("categorySelected", selected);
    this.row_.setAttribute("aria-pressed", String(selected));
  }
}

/** The rows of the category column. Its first element is their table. */
export class CategoryMenu {
  readonly parentHtml_: HTMLElement;
  categories_: Category[] = [];
  height_ = 0;
  table: HTMLElement | null = null;
  private shown = "";

  constructor(
    readonly toolbox_: Toolbox,
    parentHtml: HTMLElement,
  ) {
    this.parentHtml_ = parentHtml;
    this.createDom();
  }

  createDom(): void {
    const kind = this.toolbox_.horizontalLayout_ ? "zorbelCategoryMenuHorizontal" : "zorbelCategoryMenu";
    this.table = make(kind, this.parentHtml_);
  }

  /** The next filling makes all rows anew. */
  forget(): void {
    this.shown = "";
  }

  /** Fills the table from the `category` children of a toolbox tree. Rows stay when none has changed. */
  populate(tree: Element | null): void {
    if (!tree || !this.table) return;
    const elements = [...tree.children].filter(({ localName }) => localName.toLowerCase() === "category");
    const look = elements.flatMap(({ attributes }) => [...attributes].map(({ name, value }) => `${name} ${value}`));
    const shown = Blockly.utils.parsing.replaceMessageReferences(look.join("\n"));
    if (shown === this.shown) return;
    this.shown = shown;
    this.table.replaceChildren();
    this.categories_ = elements.map(
      (element) => new kit.Category(this, make("zorbelCategoryMenuRow", this.table), element),
    );
    this.table.querySelectorAll<HTMLElement>(".zorbelCategoryMenuItemLabel").forEach(fitLabel);
    this.height_ = this.table.offsetHeight;
  }

  dispose(): void {
    this.table?.remove();
    this.table = null;
    this.categories_ = [];
  }
}
