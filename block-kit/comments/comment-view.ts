import * as Blockly from "blockly/core";
import { runsRightToLeft } from "../render/text-direction.ts";
import { textWidth } from "../render/text-width.ts";

const { dom, Svg } = Blockly.utils;
const draw = dom.createSvgElement;

export const TOP_BAR_HEIGHT = 32;
const BUTTON = 24;
/** The corner by which a comment is made larger; wider than its drawing, so that it is easy to hit. */
const HANDLE = 18;
const RADIUS = 6;
/** More letters never fit into the bar. */
const LONGEST_LABEL = 500;
const MINIMUM = { width: 100, height: 80 };
const HTML = "http://www.w3.org/1999/xhtml";
/** The browser takes seconds to lay out more than this. */
const MOST_LETTERS = 50_000;
const MOST_LINES = 3000;

function beginningOf(text: string): string {
  const shown = text.slice(0, MOST_LETTERS).split("\n", MOST_LINES).join("\n");
  return shown.length === text.length ? text : `${shown}…`;
}

const set = (element: Element, attributes: Record<string, string | number>) => {
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value));
};

export interface CommentActions {
  toggle(): void;
  remove(): void;
  /** A press on the top bar, with which a drag or the menu begins. */
  press(event: PointerEvent): void;
  resize(width: number, height: number, finished: boolean): void;
}

/**
 * The drawing of a comment: a top bar with its buttons, and below it the text.
 * Its origin is the upper corner at which reading starts. Elements that others put into it stay.
 */
export class CommentView {
  readonly root: SVGGElement;
  readonly textarea: HTMLTextAreaElement;
  private readonly back: SVGElement;
  private readonly bar: SVGElement;
  private readonly barLine: SVGElement;
  private readonly border: SVGElement;
  private readonly label: SVGTextElement;
  private readonly toggleButton: SVGElement;
  private readonly removeButton: SVGElement;
  private readonly body: SVGForeignObjectElement;
  private readonly handle: SVGElement;
  private line: SVGLineElement | null = null;

  constructor(
    private readonly workspace: Blockly.WorkspaceSvg,
    private readonly actions: CommentActions,
  ) {
    const root = draw<SVGGElement>(Svg.G, { class: "zorbelComment" }, workspace.getBubbleCanvas());
    this.root = root;
    this.back = draw(Svg.RECT, { class: "zorbelCommentRect", rx: RADIUS, ry: RADIUS }, root);
    this.bar = draw(Svg.PATH, { class: "zorbelCommentTopBar" }, root);
    this.body = draw<SVGForeignObjectElement>(Svg.FOREIGNOBJECT, { class: "zorbelCommentForeignObject" }, root);
    const body = document.createElementNS(HTML, "div") as HTMLElement;
    body.className = "zorbelCommentBody";
    this.textarea = document.createElementNS(HTML, "textarea") as HTMLTextAreaElement;
    this.textarea.className = "zorbelCommentTextarea";
    this.textarea.dir = "auto";
    this.textarea.placeholder = Blockly.Msg.WORKSPACE_COMMENT_DEFAULT_TEXT;
    body.append(this.textarea);
    this.body.append(body);
    this.barLine = draw(Svg.PATH, { class: "zorbelCommentBarLine" }, root);
    this.label = draw<SVGTextElement>(Svg.TEXT, { class: "zorbelCommentText", y: 21 }, root);
    this.toggleButton = this.button("m 7 10 l 5 5 l 5 -5", () => actions.toggle());
    this.removeButton = this.button("m 8 8 l 8 8 m 0 -8 l -8 8", () => actions.remove());
    const cursor = workspace.RTL ? "nesw-resize" : "nwse-resize";
    this.handle = draw(Svg.G, { class: "zorbelCommentResize", cursor }, root);
    draw(Svg.RECT, { width: HANDLE, height: HANDLE, fill: "transparent", stroke: "none" }, this.handle);
    draw(Svg.PATH, { d: "M 13,6 l -7,7 M 13,11 l -2,2" }, this.handle);
    this.border = draw(Svg.RECT, { class: "zorbelWorkspaceCommentBorder", rx: RADIUS, ry: RADIUS }, root);

    this.bar.addEventListener("pointerdown", (event) => actions.press(event as PointerEvent));
    // The text is edited by the browser: no drag may begin there, and the wheel scrolls the text first.
    body.addEventListener("pointerdown", (event) => {
      workspace.hideChaff();
      event.stopPropagation();
    });
    body.addEventListener("wheel", (event) => {
      if (this.textarea.scrollHeight > this.textarea.clientHeight && !event.ctrlKey) event.stopPropagation();
    });
    this.handle.addEventListener("pointerdown", (event) => this.startResize(event as PointerEvent));
  }

  private button(path: string, run: () => void): SVGElement {
    const group = draw(Svg.G, { class: "zorbelCommentButton" }, this.root);
    draw(Svg.RECT, { width: BUTTON, height: BUTTON, rx: 4, fill: "transparent", stroke: "none" }, group);
    const attributes = {
      d: path,
      fill: "none",
      "stroke-width": 2,
      "stroke-linecap": "round",
      "stroke-linejoin": "round",
    };
    draw(Svg.PATH, attributes, group);
    group.addEventListener("pointerdown", (event) => event.stopPropagation());
    group.addEventListener("click", run);
    return group;
  }

  /** Of a text that is too long only the beginning, which nobody can edit. */
  showText(text: string): void {
    const shown = beginningOf(text);
    this.textarea.readOnly = shown !== text;
    if (document.activeElement === this.textarea) this.changeText(shown);
    else this.textarea.value = shown;
  }

  /** The cursor stays between the same letters. */
  private changeText(shown: string): void {
    const { value } = this.textarea;
    let start = 0;
    while (start < value.length && value[start] === shown[start]) start++;
    let rest = 0;
    const shorter = Math.min(value.length, shown.length) - start;
    while (rest < shorter && value.at(-1 - rest) === shown.at(-1 - rest)) rest++;
    this.textarea.setRangeText(shown.slice(start, shown.length - rest), start, value.length - rest, "preserve");
  }

  moveTo(x: number, y: number): void {
    this.root.setAttribute("transform", `translate(${x}, ${y})`);
  }

  /** Draws everything for that size; a minimised comment shows its bar with the first words. */
  layOut(width: number, height: number, minimized: boolean, text: string): void {
    const { RTL } = this.workspace;
    const left = RTL ? -width : 0;
    const shown = minimized ? TOP_BAR_HEIGHT : height;
    set(this.back, { x: left, width, height: shown });
    set(this.border, { x: left, width, height: shown });
    const foot = minimized
      ? `v ${TOP_BAR_HEIGHT - 2 * RADIUS} a ${RADIUS},${RADIUS} 0 0,1 ${-RADIUS},${RADIUS} h ${2 * RADIUS - width} a ${RADIUS},${RADIUS} 0 0,1 ${-RADIUS},${-RADIUS} z`
      : `v ${TOP_BAR_HEIGHT - RADIUS} h ${-width} z`;
    const head = `M ${left},${RADIUS} a ${RADIUS},${RADIUS} 0 0,1 ${RADIUS},${-RADIUS} h ${width - 2 * RADIUS} a ${RADIUS},${RADIUS} 0 0,1 ${RADIUS},${RADIUS}`;
    this.bar.setAttribute("d", `${head} ${foot}`);
    set(this.barLine, { d: `M ${left},${TOP_BAR_HEIGHT} h ${width}`, display: minimized ? "none" : "inline" });

    const edge = (TOP_BAR_HEIGHT - BUTTON) / 2;
    const place = (group: SVGElement, x: number, turned = false) =>
      group.setAttribute(
        "transform",
        `translate(${x}, ${edge})${turned ? ` rotate(180 ${BUTTON / 2} ${BUTTON / 2})` : ""}`,
      );
    place(this.toggleButton, RTL ? -edge - BUTTON : edge, !minimized);
    place(this.removeButton, RTL ? left + edge : width - edge - BUTTON);

    this.label.textContent = minimized ? this.shorten(text, width - 2 * (BUTTON + 2 * edge)) : "";
    const runsLeft = runsRightToLeft(this.label.textContent);
    set(this.label, {
      x: (RTL ? -1 : 1) * (BUTTON + 2 * edge),
      direction: runsLeft ? "rtl" : "ltr",
      // Both ends are counted in the direction of the text.
      "text-anchor": RTL === runsLeft ? "start" : "end",
      display: minimized ? "inline" : "none",
    });
    const inner = {
      x: left + 1,
      y: TOP_BAR_HEIGHT,
      width: width - 2,
      height: Math.max(0, height - TOP_BAR_HEIGHT - 2),
    };
    set(this.body, { ...inner, display: minimized ? "none" : "inline" });
    const corner = RTL
      ? `translate(${left + HANDLE}, ${height - HANDLE}) scale(-1, 1)`
      : `translate(${width - HANDLE}, ${height - HANDLE})`;
    set(this.handle, { transform: corner, display: minimized ? "none" : "inline" });
  }

  /** The first line, cut where the bar ends. */
  private shorten(text: string, room: number): string {
    const line = text.trim().split("\n", 1)[0].slice(0, LONGEST_LABEL);
    const width = textWidth(this.label, line);
    if (width <= room) return line;
    let letters = Math.ceil((line.length * room) / width);
    while (letters > 0 && textWidth(this.label, `${line.slice(0, letters)}…`) > room) letters--;
    return `${line.slice(0, letters).trimEnd()}…`;
  }

  /** Draws the line to the block, whose anchor is given from the comment's own origin. */
  drawLine(anchor: { x: number; y: number } | null, width: number): void {
    if (!anchor) return;
    this.line ??= draw<SVGLineElement>(Svg.LINE, { class: "zorbelCommentLine" });
    if (this.line.parentNode !== this.root) this.root.prepend(this.line);
    // From the side of the comment that faces the block.
    const near = this.workspace.RTL ? -width : 0;
    const far = this.workspace.RTL ? 0 : width;
    const start = Math.abs(anchor.x - near) <= Math.abs(anchor.x - far) ? near : far;
    set(this.line, { x1: start, y1: TOP_BAR_HEIGHT / 2, x2: anchor.x, y2: anchor.y });
  }

  private startResize(event: PointerEvent): void {
    const { handle, workspace } = this;
    const width = Number(this.back.getAttribute("width"));
    const height = Number(this.back.getAttribute("height"));
    const side = workspace.RTL ? -1 : 1;
    const follow = (move: Event) => {
      const { clientX, clientY, pointerId, type } = move as PointerEvent;
      // Another finger.
      if (pointerId !== event.pointerId) return;
      const newWidth = Math.max(MINIMUM.width, width + (side * (clientX - event.clientX)) / workspace.scale);
      const newHeight = Math.max(MINIMUM.height, height + (clientY - event.clientY) / workspace.scale);
      const finished = type !== "pointermove";
      // A pointer that the system takes away has no place any more.
      if (type === "pointercancel") this.actions.resize(width, height, true);
      else this.actions.resize(newWidth, newHeight, finished);
      if (!finished) return;
      for (const name of ["pointermove", "pointerup", "pointercancel"]) handle.removeEventListener(name, follow);
    };
    handle.setPointerCapture(event.pointerId);
    for (const name of ["pointermove", "pointerup", "pointercancel"]) handle.addEventListener(name, follow);
    event.stopPropagation();
  }

  dispose(): void {
    this.root.remove();
  }
}
