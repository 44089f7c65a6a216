import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import type { Kit } from "#block-kit/kit.ts";
import { runsRightToLeft } from "#block-kit/render/text-direction.ts";
import { readTypedNumber } from "#runtime/util/digits.ts";
import type { AddonPublicAPI } from "../../api.ts";
import { isEnglish } from "../../shared/is-english.ts";
import { sayPicture } from "../../shared/picture-words.ts";
import type { PaletteBlockType } from "./model/block-types.ts";
import { createBlock, planToXml } from "./model/plan.ts";
import { getBlocks } from "./model/read-palette.ts";
import { PaletteQuerier, type QueryAnswer, type QueryMatch } from "./query/querier.ts";
import { type ListLook, ResultList, type Row } from "./result-list.ts";

/** In the window. */
export interface Point {
  clientX: number;
  clientY: number;
}

/** How far beside and above the pointer the popup opens, in pixels. */
const BESIDE = 16;
const ABOVE = 8;
/** A press that moves less than this is a click, in pixels. */
const CLICK = 4;

const element = <Name extends "div" | "input">(name: Name, className: string) =>
  Object.assign(document.createElement(name), { className });

/** Variables first, then operators, then everything else. */
function browsingRank({ category, id }: PaletteBlockType): number {
  return ["operators", "data"].indexOf(category.name) - Number(id.startsWith("data_"));
}

/** Finds blocks by what is typed and hangs them at the pointer. */
export class Popup {
  /** Where the pointer was last. */
  pointer: Point | null = null;
  readonly root = element("div", "za-mcp-root");
  private readonly container = element("div", "za-mcp-container");
  private readonly inputWrapper = element("div", "");
  private readonly suggestion = element("input", "za-mcp-input-suggestion");
  private readonly input = element("input", "za-mcp-input");
  private readonly list = new ResultList();
  private readonly querier = new PaletteQuerier();

  private browsing: readonly Row[] = [];
  private rows: readonly Row[] = [];
  private illegalResult: QueryMatch | null = null;
  private selected = 0;
  private openedAt: Point = { clientX: 0, clientY: 0 };
  private look!: ListLook;
  /** Height of what stands above the list, in pixels. */
  private head = 0;
  /** Off while a block is taken that is not to close the popup. */
  private mayClose = true;

  constructor(
    private readonly kit: Kit,
    private readonly api: AddonPublicAPI,
  ) {
    const { input, inputWrapper, list, root, suggestion } = this;
    root.hidden = true;
    input.ariaLabel = api.msg("start-typing");
    suggestion.ariaHidden = "true";
    suggestion.tabIndex = -1;
    suggestion.readOnly = true;
    input.autocomplete = "off";
    input.spellcheck = false;
    inputWrapper.append(suggestion, input);
    this.container.append(inputWrapper, list.container, list.scrollbar);
    root.append(this.container);

    input.addEventListener("keydown", (event) => this.handleKey(event));
    // The browser may undo what was typed here when the popup is closed.
    input.addEventListener("input", () => this.isOpen && this.refresh());
    input.addEventListener("scroll", () => {
      suggestion.scrollLeft = input.scrollLeft;
    });
    input.addEventListener("blur", () => this.mayClose && this.close());
    list.container.addEventListener("pointermove", (event) => {
      const row = list.rowAt(event);
      if (row !== null && row !== list.marked) this.select(row, { isInView: true });
    });
    for (const type of ["pointerdown", "click"] as const) {
      list.container.addEventListener(type, (event) => this.handlePress(event as PointerEvent));
    }
    // The input keeps the focus.
    list.container.addEventListener("mousedown", (event) => list.rowAt(event) !== null && event.preventDefault());
  }

  get isOpen(): boolean {
    return !this.root.hidden;
  }

  private get isCarrying(): boolean {
    return !!this.kit.getCodeWorkspace()?.isDragging();
  }

  /** Whether a block that is dropped there lands on the popup. */
  covers({ clientX, clientY }: Point): boolean {
    if (!this.isOpen) return false;
    const { bottom, left, right, top } = this.container.getBoundingClientRect();
    return clientX > left && clientX < right && clientY > top && clientY < bottom;
  }

  open(): void {
    const { api, kit } = this;
    const { settings, tab } = api.addon;
    const workspace = tab.traps.getWorkspace();
    if (!workspace) return;
    kit.hideChaff();
    workspace.getToolbox().catchUp();
    const types = getBlocks({
      kit,
      vm: tab.traps.vm,
      workspace,
      say: (word) => sayPicture(api, word),
      isEnglish: isEnglish(tab),
    });
    this.querier.indexWorkspace(types);
    this.browsing = types
      .toSorted((one, other) => browsingRank(other) - browsingRank(one))
      .map((type) => ({ plan: createBlock(type) }));

    const { innerHeight, innerWidth } = window;
    this.look = {
      geometry: { ...kit.BlockSvg },
      isRtl: tab.direction === "rtl",
      scale: 0.00005 * innerWidth + settings.get("popup_scale") / 100,
      width: (innerWidth * settings.get("popup_width")) / 100,
      maxHeight: (innerHeight * settings.get("popup_max_height")) / 100,
    };
    this.list.setLook(this.look);
    this.openedAt = this.pointer ?? middleOf(workspace.getParentSvg());
    this.inputWrapper.className = tab.zorbelClass("input_input-form", { others: "za-mcp-input-wrapper" });
    this.root.dir = tab.direction;
    this.container.style.width = `${this.look.width}px`;
    this.root.hidden = false;
    this.head = this.inputWrapper.offsetTop + this.inputWrapper.offsetHeight + this.inputWrapper.offsetTop;
    this.input.value = "";
    this.input.focus();
    this.refresh();
  }

  close(): void {
    if (!this.isOpen) return;
    this.root.hidden = true;
    // The next key is for the code area, though the browser would still give it to a field that has just been hidden.
    this.input.blur();
    this.browsing = this.rows = [];
    this.illegalResult = null;
    this.querier.clearWorkspaceIndex();
  }

  private find(text: string): QueryAnswer {
    const answer = this.querier.queryWorkspace(text);
    if (answer.results.length > 0 || answer.limited) return answer;
    // Its numbers may be written as only people do.
    const plain = readTypedNumber(text, document.documentElement.lang);
    return plain === text ? answer : this.querier.queryWorkspace(plain);
  }

  /** Shows what the typed text can mean, or all blocks. */
  private refresh(): void {
    const { value } = this.input;
    // Asked before anything changes, it costs no layout of its own.
    const { clientHeight, clientWidth } = document.documentElement;
    // English words too run in their own direction, and what is missing of them stands behind.
    const isRtl = /\p{L}/u.test(value) ? runsRightToLeft(value) : this.look.isRtl;
    this.inputWrapper.dir = isRtl ? "rtl" : "ltr";
    const isBlank = !value.trim();
    const { illegalResult, limited, results } = this.find(value);
    this.illegalResult = illegalResult;
    this.rows = isBlank
      ? this.browsing
      : results.map((match) => ({ plan: match.getBlock(), toText: (isCompletion) => match.toText(isCompletion) }));
    this.list.show(this.rows);
    this.inputWrapper.dataset.error = String(limited);
    this.place(clientWidth, clientHeight);
    // Of all blocks none is meant yet, though Enter takes the first one.
    this.select(0, { isMarked: !isBlank });
    this.followCaret();
  }

  /** Beside the pointer, as far as the window has room there. */
  private place(pageWidth: number, pageHeight: number): void {
    const { clientX, clientY } = this.openedAt;
    const { isRtl, width } = this.look;
    const left = isRtl ? clientX - BESIDE - width : clientX + BESIDE;
    const top = Math.min(clientY - ABOVE, pageHeight - this.head - this.list.height);
    // The input is always to be seen.
    this.root.style.left = `${Math.max(0, Math.min(left, pageWidth - width))}px`;
    this.root.style.top = `${Math.max(ABOVE, top)}px`;
  }

  private select(index: number, { isInView = false, isMarked = true } = {}): void {
    const { illegalResult, input, list, rows, suggestion } = this;
    const reading = rows.length ? rows[index]!.toText?.(true) : illegalResult?.toText(true);
    suggestion.value = reading === undefined ? "" : input.value + reading.slice(input.value.length);
    this.selected = index;
    list.select(index, { isInView, isMarked });
  }

  followCaret(): void {
    const { selectionStart, value } = this.input;
    this.list.followCaret((selectionStart ?? 0) / (value.length || 1));
  }

  private handleKey(event: KeyboardEvent): void {
    const { rows, selected } = this;
    const acts: Record<string, () => unknown> = {
      Escape: () => {
        if (this.input.value) {
          this.input.value = "";
          this.refresh();
        } else this.close();
      },
      Tab: () => this.complete(),
      Enter: () => rows[selected] && this.take(rows[selected], event.shiftKey, "hanging"),
      ArrowDown: () => this.select(selected + 1 < rows.length ? selected + 1 : 0),
      ArrowUp: () => this.select(selected > 0 ? selected - 1 : Math.max(0, rows.length - 1)),
    };
    const act = acts[event.key];
    // A word is still being put together, or the key is for the block in the user's hand.
    if (!act || event.isComposing || this.isCarrying) return;
    event.preventDefault();
    event.stopPropagation();
    act();
  }

  /** Writes out what the selected row stands for. */
  private complete(): void {
    const { input, rows, selected, suggestion } = this;
    const text = rows.length ? rows[selected]!.toText?.(false) : suggestion.value;
    if (!suggestion.value || text === undefined) return;
    input.value = text;
    input.setSelectionRange(text.length, text.length);
    this.refresh();
  }

  /** A finger scrolls the list when it moves, and takes a block when it doesn't. */
  private handlePress(event: PointerEvent): void {
    const row = this.list.rowAt(event);
    const isTouch = event.pointerType === "touch";
    if (row === null || event.button !== 0 || isTouch !== (event.type === "click")) return;
    event.preventDefault();
    event.stopPropagation();
    this.select(row, { isInView: true });
    const chosen = this.rows[row]!;
    const { clientX, clientY, shiftKey } = event;
    const block = this.take(chosen, shiftKey, isTouch ? "placed" : "held");
    if (isTouch) return;
    // Who clicks instead of dragging wants the block, too, though there may be no code area below the popup.
    const goOn = (end: PointerEvent) => {
      const isClick = Math.hypot(end.clientX - clientX, end.clientY - clientY) < CLICK;
      if (isClick && block?.isDisposed()) this.take(chosen, shiftKey, "hanging");
    };
    document.addEventListener("pointerup", (end) => setTimeout(goOn, 0, end), { capture: true, once: true });
  }

  /** The block hangs at the pointer until the button that is held comes up, or until the next click. */
  private take(row: Row, staysOpen: boolean, how: "held" | "hanging" | "placed"): BlockSvg | null {
    const { input, kit, openedAt } = this;
    const { clientX, clientY } = (how !== "placed" && this.pointer) || openedAt;
    const copy = planToXml(row.plan);
    let block: BlockSvg | null;
    // The block gets the focus.
    this.mayClose = false;
    try {
      if (how === "placed") block = kit.Clipboard.insert(copy, clientX, clientY);
      else block = kit.Clipboard.take(copy, { clientX, clientY }, how === "held");
    } finally {
      this.mayClose = true;
    }
    if (!staysOpen) {
      this.close();
      return block;
    }
    input.focus();
    // The next text takes the place of this one.
    input.select();
    if (how !== "hanging") return block;
    // The click that drops it takes the focus, too, and so does the key that takes it back.
    this.mayClose = false;
    const end = new AbortController();
    const goOn = () => {
      if (this.isCarrying) return;
      end.abort();
      this.mayClose = true;
      if (this.isOpen) input.focus();
    };
    for (const type of ["pointerup", "keyup"]) {
      document.addEventListener(type, () => setTimeout(goOn), { capture: true, signal: end.signal });
    }
    return block;
  }
}

function middleOf(element: Element): Point {
  const { height, left, top, width } = element.getBoundingClientRect();
  return { clientX: left + width / 2, clientY: top + height / 2 };
}
