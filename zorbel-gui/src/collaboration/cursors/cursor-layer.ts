import type { WorkspaceSvg } from "blockly/core";
import pointerSvg from "lucide-static/icons/mouse-pointer-2.svg?raw";
import { classNames } from "#widgets/class-names.ts";
import type { Point } from "#widgets/geometry.ts";
import { filled, whiteIcon } from "#widgets/icons/index.ts";
import { isStagePlayed } from "../../components/stage/stage-presses.ts";
import { AddonHooks } from "../../lib/addon-hooks.ts";
import { answerKey } from "../../lib/keys.ts";
import { wrapMethod } from "../../lib/wrapped-methods.ts";
import styles from "./cursors.module.css";

/** What the code area and its pointers are told to the others by. */
interface Listeners {
  /** In the units of the blocks. */
  onMove(place: Point): void;
  onLeave(): void;
  /** Null when the chat is closed. */
  onChat(text: string | null): void;
}

export interface RemoteCursor {
  place: Point;
  name: string;
  chat: string;
}

export const LONGEST_CHAT = 500;

/** How far the own chat stands from the pointer, in pixels, and how high it is. */
const CHAT_PLACE = 15;
const CHAT_HEIGHT = 40;
/** How far from a pointer the others' words stand, sideways and above it. */
const GAP = 10;

const hint = {
  id: "gui.collaboration.chatHint",
  defaultMessage: "Say something... (max 500 chars)",
  description: "In the empty field for what the others read at the pointer",
};

const pointerIcon = whiteIcon(filled(pointerSvg));

const isTyping = (element: Element | null): boolean =>
  element instanceof HTMLElement && (element.isContentEditable || /^(input|textarea|select)$/i.test(element.tagName));

/** Lies over the code area: the pointers of the others, and the chat at the own one. */
export class CursorLayer {
  readonly #layer = document.createElement("div");
  readonly #input = document.createElement("input");
  readonly #cursors = new Map<string, HTMLElement>();
  readonly #places = new Map<string, Point>();
  /** Of what somebody says. */
  readonly #chatSizes = new Map<string, { width: number; height: number }>();
  readonly #nameWidths = new Map<string, number>();
  readonly #container: HTMLElement;
  readonly #end = new AbortController();
  /** Of the own pointer, in pixels of the container. */
  #pointer: Point | null = null;
  #isInside = false;
  #frame = 0;

  constructor(
    readonly workspace: WorkspaceSvg,
    private readonly listeners: Listeners,
  ) {
    this.#container = workspace.getParentSvg().parentElement!;
    this.#layer.className = styles.layer;
    this.#layer.dir = "ltr";
    this.#makeInput();
    this.#container.append(this.#layer);
    const { signal } = this.#end;
    this.#container.addEventListener("pointermove", (event) => this.#follow(event), { signal });
    const leave = () => {
      this.#isInside = false;
      listeners.onLeave();
    };
    this.#container.addEventListener("pointerleave", leave, { signal });
    signal.addEventListener("abort", answerKey("chat", this.#openChat));
    // The one way of every scroll and zoom, which takes the pointers along in the same frame.
    const stopFollowing = wrapMethod(workspace, "translate", (next, x, y) => {
      next(x, y);
      this.#layer.classList.add(styles.moving);
      this.#draw();
      this.tellSoon();
    });
    signal.addEventListener("abort", stopFollowing);
  }

  remove(): void {
    this.#end.abort();
    cancelAnimationFrame(this.#frame);
    // Its end closes the chat.
    this.#input.blur();
    this.#layer.remove();
  }

  #makeInput(): void {
    const input = this.#input;
    input.className = classNames("collaboration-chat-input", styles.input);
    input.placeholder = AddonHooks.appStateStore?.getState().locales.messages[hint.id] ?? hint.defaultMessage;
    input.maxLength = LONGEST_CHAT;
    input.hidden = true;
    input.dir = "auto";
    input.addEventListener("pointerdown", (event) => event.stopPropagation());
    input.addEventListener("keydown", (event) => {
      event.stopPropagation();
      if (!event.isComposing && (event.key === "Enter" || event.key === "Escape")) input.blur();
    });
    input.addEventListener("input", () => {
      if (input.value.length > LONGEST_CHAT) input.value = input.value.slice(0, LONGEST_CHAT);
      this.listeners.onChat(input.value);
    });
    input.addEventListener("blur", () => {
      if (input.hidden) return;
      input.hidden = true;
      input.value = "";
      this.listeners.onChat(null);
    });
    this.#layer.append(input);
  }

  readonly #openChat = (event: KeyboardEvent): unknown => {
    // A project that is played beside the code area keeps its keys.
    const isForProject = isStagePlayed() && !this.#isInside;
    const isForOthers = event.altKey || isForProject || isTyping(document.activeElement);
    if (!this.#input.hidden || isForOthers || !this.#pointer || this.#isCovered(this.#pointer)) return false;
    this.#input.hidden = false;
    this.#placeInput();
    this.#input.focus({ preventScroll: true });
  };

  /** By a dialog, another tab, or a stage that fills the window and has the keys. */
  #isCovered({ x, y }: Point): boolean {
    const { left, top } = this.#container.getBoundingClientRect();
    return !this.#container.contains(document.elementFromPoint(left + x, top + y));
  }

  #placeInput(): void {
    const { x, y } = this.#pointer!;
    const { width, height } = this.workspace.getCachedParentSvgSize();
    // It goes to the other side of the pointer, or it would lie between that and the blocks.
    const room = this.#input.offsetWidth + 2 * CHAT_PLACE;
    const isAtEdge = x + room > width;
    this.#input.classList.toggle(styles.atEdge, isAtEdge);
    const left = isAtEdge ? Math.max(-CHAT_PLACE, x - room) : x;
    const top = Math.max(CHAT_PLACE, Math.min(y, height + CHAT_PLACE - CHAT_HEIGHT));
    this.#input.style.transform = `translate(${left}px, ${top}px)`;
  }

  #follow({ clientX, clientY }: PointerEvent): void {
    const { left, top } = this.#container.getBoundingClientRect();
    this.#pointer = { x: clientX - left, y: clientY - top };
    this.#isInside = true;
    if (!this.#input.hidden) this.#placeInput();
    this.tellSoon();
  }

  /** Once in a frame, however often the pointer or what lies below it has changed. */
  tellSoon(): void {
    this.#frame ||= requestAnimationFrame(() => {
      this.#frame = 0;
      this.#layer.classList.remove(styles.moving);
      if (!this.#pointer || !this.#isInside) return;
      const { x, y } = this.#origin;
      const { scale } = this.workspace;
      this.listeners.onMove({ x: (this.#side * (this.#pointer.x - x)) / scale, y: (this.#pointer.y - y) / scale });
    });
  }

  /** Where the blocks begin to count, in pixels of the container. */
  get #origin(): Point {
    const { scrollX, scrollY } = this.workspace;
    const { left, top } = this.workspace.getMetricsManager().getAbsoluteMetrics();
    return { x: scrollX + left, y: scrollY + top };
  }

  /** Blocks grow to the left where texts run from right to left, and count so. */
  get #side(): number {
    return this.workspace.RTL ? -1 : 1;
  }

  // ---- the others ----

  /** Shows somebody's pointer, or hides it without one. */
  show(id: string, cursor: RemoteCursor | null): void {
    let element = this.#cursors.get(id);
    if (!cursor) {
      if (element) element.hidden = true;
      return;
    }
    if (!element) {
      element = makeCursor();
      this.#cursors.set(id, element);
      this.#layer.append(element);
    }
    const [, label, chat] = element.children as unknown as [Element, HTMLElement, HTMLElement];
    if (label.textContent !== cursor.name) {
      label.textContent = cursor.name;
      this.#nameWidths.delete(id);
    }
    // One that appears does not come flying from where it was last.
    element.style.transition = element.hidden ? "none" : "";
    element.hidden = false;
    chat.hidden = cursor.chat === "";
    if (chat.textContent !== cursor.chat) {
      chat.textContent = cursor.chat;
      this.#chatSizes.set(id, { width: chat.offsetWidth, height: chat.offsetHeight });
    }
    this.#places.set(id, cursor.place);
    this.#place(id, this.#origin);
  }

  forget(id: string): void {
    this.#cursors.get(id)?.remove();
    this.#cursors.delete(id);
    this.#places.delete(id);
    this.#chatSizes.delete(id);
    this.#nameWidths.delete(id);
  }

  #draw(): void {
    const origin = this.#origin;
    for (const id of this.#cursors.keys()) this.#place(id, origin);
  }

  #place(id: string, origin: Point): void {
    const element = this.#cursors.get(id)!;
    const place = this.#places.get(id)!;
    const { scale } = this.workspace;
    const [x, y] = [this.#side * place.x * scale + origin.x, place.y * scale + origin.y];
    element.style.transform = `translate(${x}px, ${y}px)`;
    // What somebody says does not go over the edge, nor does his name.
    const { width: room } = this.workspace.getCachedParentSvgSize();
    const { width, height } = this.#chatSizes.get(id) ?? { width: 0, height: 0 };
    const label = element.children[1] as HTMLElement;
    const nameWidth = this.#nameWidths.get(id) || label.offsetWidth;
    this.#nameWidths.set(id, nameWidth);
    label.style.translate = `${Math.min(0, room - x - nameWidth)}px`;
    element.classList.toggle(styles.atEdge, x + GAP + width > room);
    element.classList.toggle(styles.atTop, y - GAP < height);
  }
}

function makeCursor(): HTMLElement {
  const cursor = document.createElement("div");
  cursor.className = classNames("collaboration-remote-cursor", styles.cursor);
  cursor.hidden = true;
  const icon = document.createElement("img");
  icon.className = classNames("collaboration-cursor-icon", styles.icon);
  icon.src = pointerIcon;
  icon.alt = "";
  icon.draggable = false;
  const label = document.createElement("div");
  label.className = classNames("collaboration-cursor-label", styles.label);
  const chat = document.createElement("div");
  chat.className = classNames("collaboration-cursor-chat", styles.chat);
  for (const text of [label, chat]) text.dir = "auto";
  cursor.append(icon, label, chat);
  return cursor;
}
