import { hasFill, hasOutline } from "../../items/kinds.ts";
import { withoutMarks } from "../../items/text-direction.ts";
import paper from "../../paper.ts";
import { toCssFamily } from "../../store/fonts.ts";

const cssColor = (color: paper.Color | null): string => {
  const [stop] = color?.gradient?.stops ?? [];
  const shown = (stop?.color ?? color)?.clone();
  if (!shown) return "";
  shown.alpha = 1;
  return shown.toCSS(false);
};

/** Pasted texts may hold characters with which an SVG cannot be read. One of them ends the lines of slides. */
const withoutForbidden = (text: string): string =>
  text.replace(/\v/g, "\n").replace(/[^\P{Cc}\t\n\x7f-\x9f]|[\uFFFE\uFFFF]/gu, "");

/**
 * The text area through which a text of the drawing is written. It lies exactly over it and shows the cursor and what is
 * marked; the letters are those of the drawing.
 */
export class TextOverlay {
  constructor(
    private readonly element: HTMLTextAreaElement,
    private readonly onInput: (event: Event) => void,
  ) {}

  get value(): string {
    return this.element.value;
  }

  private readonly handleInput = (event: Event): void => {
    const { element } = this;
    const { selectionEnd, value } = element;
    const text = withoutForbidden(value);
    if (text !== value) {
      const cursor = withoutForbidden(value.slice(0, selectionEnd)).length;
      element.value = text;
      element.setSelectionRange(cursor, cursor);
    }
    this.onInput(event);
  };

  /** Begins writing in a text. */
  open(text: paper.PointText): void {
    const { element } = this;
    // A field that has been away forgets what was written into it before, which undo would bring back.
    element.replaceWith(element);
    element.style.display = "initial";
    element.value = withoutMarks(text.content);
    this.follow(text);
    // The page would scroll to the element.
    element.focus({ preventScroll: true });
    element.addEventListener("input", this.handleInput);
  }

  close(): void {
    this.element.removeEventListener("input", this.handleInput);
    this.element.style.display = "none";
    this.element.blur();
  }

  selectAll(): void {
    this.element.select();
  }

  /** Lies where the text is, and is as large: after each change of the text and of the view. */
  follow(text: paper.PointText): void {
    const { x, y, width, height } = text.internalBounds;
    const { a, b, c, d, tx, ty } = paper.view.matrix.appended(text.matrix).translate(x, y);
    const { fontFamily, fontSize, fontWeight, leading } = text;
    const size = Number(fontSize);
    Object.assign(this.element.style, {
      left: "0",
      top: "0",
      transformOrigin: "0 0",
      transform: `matrix(${[a, b, c, d, tx, ty].join()})`,
      // The cursor needs a place behind the last letter.
      width: `${width + 1}px`,
      height: `${height}px`,
      fontFamily: toCssFamily(String(fontFamily)),
      fontWeight,
      fontSize: `${size}px`,
      lineHeight: `${leading / size}`,
      textAlign: text.justification,
      // Each line runs the way its first letter does.
      direction: "ltr",
      unicodeBidi: "plaintext",
      color: cssColor(text.fillColor),
      whiteSpace: "pre",
    });
    // Where the drawing shows no letters, those of the element have to do.
    this.element.style.setProperty("--letters", hasFill(text) || hasOutline(text) ? "transparent" : "currentcolor");
    // Before it grew, the element may have made room for the last letter.
    this.element.scrollTo(0, 0);
  }
}
