import { element } from "#runtime/util/element.ts";
import { mergeEntries } from "#runtime/util/merge-entries.ts";
import { clamp } from "#widgets/geometry.ts";
import { editedItems, linesBefore, listText } from "./list-text.ts";

/** Height of a line in pixels, as in the style. */
const LINE = 27;
/** More than there is room for. */
const SHOWN = 60;
/** Lines above those in view. */
const MARGIN = 10;

/**
 * The items of a list, each on a line of its own. Unless somebody edits them, the field holds only those in view: the
 * browser lays out all lines of a field, and those of a long list would hold the project again and again.
 */
export class ListField {
  readonly field = element("textarea", "za-var-manager-value-input");
  private readonly room = element("div", "", this.field);
  readonly element = element("div", "za-var-manager-list", this.room);
  private scrollTop = 0;
  /** Position of the first item in the field. */
  private first = 0;
  private text = "";
  /** Whether the field holds all items. */
  private isWhole = true;
  private isEdited = false;
  /** The items that the user began with; null while nobody edits them. */
  private former: readonly unknown[] | null = null;

  /** `write` takes what the user has made of the items. */
  constructor(
    private readonly items: () => readonly unknown[],
    private readonly write: (items: unknown[]) => void,
  ) {
    const { field } = this;
    this.element.addEventListener("scroll", () => {
      this.scrollTop = this.element.scrollTop;
      this.show();
    });
    let isPressed = false;
    field.addEventListener("pointerdown", () => {
      isPressed = true;
      const release = () => {
        isPressed = false;
        this.expand();
      };
      window.addEventListener("pointerup", release, { once: true });
    });
    field.addEventListener("focus", () => {
      this.former = [...items()];
      // The browser puts the cursor on the letter that was pressed, or selects several of them, in what it shows.
      if (!isPressed) this.expand();
    });
    field.addEventListener("keydown", () => this.expand());
    field.addEventListener("beforeinput", (event) => {
      if (this.isWhole) return;
      event.preventDefault();
      this.expand();
    });
    field.addEventListener("input", () => {
      this.isEdited = true;
    });
    field.addEventListener("blur", () => {
      this.commit();
      this.former = null;
      this.show();
    });
  }

  show(): void {
    if (this.former) return;
    const items = this.items();
    const first = clamp(Math.floor(this.scrollTop / LINE) - MARGIN, 0, Math.max(0, items.length - SHOWN));
    const shown = items.slice(first, first + SHOWN);
    // In a long list each item takes one line, so that it is known where it stands.
    const isWhole = shown.length === items.length;
    this.fill(listText(isWhole ? shown : shown.map((item) => listText([item]).replace(/[\r\n]/g, " "))), shown.length);
    const rest = items.length - first - shown.length;
    this.room.style.paddingBlock = isWhole ? "" : `${first * LINE}px ${rest * LINE}px`;
    this.first = first;
    this.isWhole = isWhole;
  }

  private fill(text: string, lines: number): void {
    if (text === this.text) return;
    this.text = this.field.value = text;
    // For browsers in which fields do not grow by themselves.
    this.field.rows = lines;
  }

  /** Puts all items into the field. What is in view or selected stays so. */
  private expand(): void {
    const { element: list, field, first, former, isWhole } = this;
    if (!former || isWhole) return;
    this.isWhole = true;
    const before = listText(former.slice(0, first)).length + (first && 1);
    const { selectionDirection, selectionEnd, selectionStart } = field;
    const lines = linesBefore(former, former.length);
    this.fill(listText(former), lines);
    field.setSelectionRange(before + selectionStart, before + selectionEnd, selectionDirection);
    this.room.style.paddingBlock = "";
    // Magnified, lines are a little higher or lower than they should be.
    const height = field.offsetHeight / lines;
    const top = this.scrollTop / LINE;
    list.scrollTop = (linesBefore(former, Math.floor(top)) + (top % 1)) * height;
  }

  /** Hands on what was typed. The user may go on. */
  commit(): void {
    const { field, former, isEdited } = this;
    if (!isEdited || !former) return;
    this.isEdited = false;
    this.text = field.value;
    const items = editedItems(former, field.value);
    this.former = [...items];
    // Scripts, or others in a room, may have changed other items meanwhile.
    const versions = { base: former, ours: this.items(), theirs: items };
    this.write(mergeEntries(versions, ({ theirs }) => theirs).entries);
  }
}
