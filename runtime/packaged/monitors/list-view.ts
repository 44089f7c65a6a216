/*
 * Draws a scrolling list with a small pool of row elements and lets one item at a time be changed
 * in place. New values come in through show, which moves an open field along with its item before
 * draw hands out the visible places. The row being edited is kept out of the pool until endEdit
 * puts it back. Keys, blur, the remove button and scrolling out of view go through command, which
 * reads the list afresh, writes back a changed one and opens the next field or none.
 */
import type { Monitor } from "../../engine/monitors.ts";
import {
  applyEdit,
  commandOfKey,
  editItem,
  followItem,
  type ListCommand,
  type ListEdit,
} from "../../stage/monitors/list-edit.ts";
import { type ListItem, listItems, showItem } from "../../stage/monitors/values.ts";
import { element } from "../../util/element.ts";
import type { VirtualMachine } from "../../vm.ts";
import { labelOf } from "./labels.ts";
import type { View } from "./value-view.ts";

/**
 * Has to equal the height of .sc-monitor-list-row in the styles, since row positions and scroll
 * offsets are both reckoned from it.
 */
const ROW_HEIGHT = 24;
/** Header and footer together. */
const FRAME_HEIGHT = 42;

/** One line of the list. It shows whichever item is there, so that scrolling and changes make no new elements. */
class Row {
  readonly value = element("div", "sc-monitor-row-value-outer");
  private readonly index = element("div", "sc-monitor-row-index");
  readonly root = element("div", "sc-monitor-list-row", this.index, this.value);
  place = -1;
  private text: string | null = null;

  move(place: number): void {
    if (place === this.place) return;
    this.place = place;
    this.index.textContent = String(place + 1);
    this.root.style.top = `${place * ROW_HEIGHT}px`;
  }

  show(place: number, text: string): void {
    this.move(place);
    if (text !== this.text) this.value.textContent = this.text = text;
  }

  /**
   * Forgetting the text makes the next show overwrite the field, even when the item's text is the
   * same as before.
   */
  hold(field: HTMLElement): void {
    this.text = null;
    this.value.replaceChildren(field);
  }
}

/** The item that the player is changing. */
interface Field {
  edit: ListEdit;
  row: Row;
}

/** A list draws only the rows that are in view. Players may change it when the page allows them. */
export class ListView implements View {
  readonly root: HTMLElement;
  private items: readonly ListItem[] = [];
  private topRow = 0;
  private field: Field | null = null;
  private readonly height: number;
  /** All but the one with the field. */
  private readonly rows: Row[] = [];
  private readonly list = element("div", "sc-monitor-list-rows");
  private readonly scroller = element("div", "sc-monitor-list-scroller", this.list);
  private readonly length = element("div", "sc-monitor-list-length");

  constructor(
    private readonly monitor: Monitor,
    private readonly vm: VirtualMachine,
    private readonly isEditable: boolean,
  ) {
    const { height, width } = monitor;
    this.height = (height || 200) - FRAME_HEIGHT;
    this.scroller.onscroll = () => this.handleScroll();
    const header = element("div", "sc-monitor-list-header", labelOf(monitor, vm));
    const footer = element("div", "sc-monitor-list-footer", this.length);
    this.root = element("div", "sc-monitor-root sc-monitor-list", header, this.scroller, footer);
    this.root.style.width = `${width || 100}px`;
    this.root.style.height = `${height || 200}px`;
    if (isEditable) footer.prepend(this.addButton());
  }

  show(value: unknown): void {
    const before = this.items;
    this.items = listItems(value);
    this.follow(before, this.items);
    const { length } = this.items;
    this.length.textContent = `length ${length}`;
    this.list.dataset.empty = length === 0 ? "(empty)" : "";
    // Rows are positioned absolutely and add no height, so this gives the scroller its range: 100
    // items make 2400 pixels.
    this.list.style.height = `${length * ROW_HEIGHT}px`;
    // As wide as the largest number, so that all values begin in one line.
    this.list.style.setProperty("--sc-index", `${Math.max(2, String(length).length)}ch`);
    this.draw();
  }

  /** The field moves with its item. One that is gone is edited no more. */
  private follow(before: readonly ListItem[], after: readonly ListItem[]): void {
    if (!this.field) return;
    const edit = followItem(this.field.edit, before, after);
    if (edit) {
      this.field.edit = edit;
      this.field.row.move(edit.index);
    } else this.endEdit();
  }

  /**
   * One more than fits, since scrolling can cut off both the first row and the last. Without a
   * height from the monitor, 200 - 42 leaves 158 pixels: 7 rows, and 8 with the extra one.
   */
  private get rowsInView(): number {
    return Math.ceil(this.height / ROW_HEIGHT) + 1;
  }

  private draw(): void {
    // Stops at the last full view, as topRow may be too large after the list shrank: with 10
    // items, 8 in view and topRow 5, it starts at 2 and fills places 2 to 9. Shorter lists start
    // at 0.
    const first = Math.max(0, Math.min(this.topRow, this.items.length - this.rowsInView));
    // The row with the field keeps its item; the others show what is left.
    const edited = this.field?.row;
    const places = Array.from({ length: Math.min(this.items.length, this.rowsInView) }, (_, i) => first + i);
    const free = places.filter((place) => place !== edited?.place);
    for (const row of this.rows.splice(free.length)) row.root.remove();
    while (this.rows.length < free.length) this.rows.push(this.newRow());
    for (const [i, place] of free.entries()) this.rows[i]!.show(place, showItem(this.items[place]!));
  }

  private newRow(): Row {
    const row = new Row();
    // The place is read at the click, because draw gives rows to other items. Clicks inside an
    // open field bubble up to here and must not start the edit anew.
    if (this.isEditable)
      row.value.onclick = () => row !== this.field?.row && this.edit(editItem(this.read(), row.place));
    this.list.append(row.root);
    return row;
  }

  private handleScroll(): void {
    this.topRow = Math.floor(this.scroller.scrollTop / ROW_HEIGHT);
    // Without a field this is topRow itself, so the test below fails.
    const index = this.field?.edit.index ?? this.topRow;
    if (index < this.topRow || index >= this.topRow + this.rowsInView) this.command("leave");
    this.draw();
  }

  private addButton(): HTMLElement {
    const button = element("button", "sc-monitor-list-add", "+");
    button.type = "button";
    button.ariaLabel = "Add item";
    button.onclick = () => {
      const longer = [...this.read(), ""];
      this.write(longer);
      this.edit(editItem(longer, longer.length - 1));
    };
    return button;
  }

  /** The list as it is now; the one on show may be a frame old. */
  private read(): readonly ListItem[] {
    return listItems(this.vm.getVariable(this.monitor.targetId, this.monitor.id)?.value);
  }

  private write(items: readonly ListItem[]): void {
    this.vm.setVariableValue(this.monitor.targetId, this.monitor.id, items);
  }

  private command(command: ListCommand): void {
    if (!this.field) return;
    const before = this.read();
    // The edit belongs to the list on show, so it is first carried over to the current one. That
    // may end it, and applyEdit then gets null. If the same array comes back, there is nothing to
    // write.
    this.follow(this.items, before);
    const after = applyEdit(before, this.field?.edit ?? null, command);
    if (after.items !== before) this.write(after.items);
    this.edit(after.edit);
  }

  private endEdit(): void {
    if (!this.field) return;
    const { row } = this.field;
    // Cleared before the row is reused: should removing the input fire its blur, the handler no
    // longer finds its field current and does nothing.
    this.field = null;
    row.value.classList.remove("sc-monitor-row-value-editing");
    this.rows.push(row);
  }

  /** Puts the field into an item, and takes it out of the one before. */
  private edit(edit: ListEdit | null): void {
    this.endEdit();
    if (edit) this.reveal(edit.index);
    // Gives the item a row, which then leaves the pool so that no later draw hands it to another
    // item.
    this.draw();
    const row = edit && this.rows.find(({ place }) => place === edit.index);
    if (!row) return;
    this.rows.splice(this.rows.indexOf(row), 1);
    const field: Field = { edit, row };
    const input = element("input", "sc-monitor-row-input");
    const remove = element("div", "sc-monitor-row-remove", "✖︎");
    input.value = String(edit.value);
    input.autocomplete = "off";
    input.spellcheck = false;
    // The field object stays the same while follow replaces its edit, so typing keeps the current
    // index.
    input.oninput = () => (field.edit = { ...field.edit, value: input.value, isTyped: true });
    input.onblur = () => this.field === field && this.command("leave");
    input.onkeydown = (event) => {
      const command = commandOfKey(event);
      if (!command) return;
      event.preventDefault();
      this.command(command);
    };
    remove.onpointerdown = (event) => {
      event.preventDefault();
      if (event.button === 0) this.command("remove");
    };
    row.hold(element("div", "sc-monitor-row-field", input, remove));
    row.value.classList.add("sc-monitor-row-value-editing");
    this.field = field;
    input.focus({ preventScroll: true });
    input.select();
  }

  private reveal(index: number): void {
    const { height, scroller } = this;
    const top = index * ROW_HEIGHT;
    if (top < scroller.scrollTop) scroller.scrollTop = top;
    else if (top + ROW_HEIGHT > scroller.scrollTop + height) scroller.scrollTop = top + ROW_HEIGHT - height;
    // The scroll event comes later, but the next draw needs the row now. For index 9 in 158
    // pixels, scrollTop goes from 0 to 82 and topRow to 3.
    this.topRow = Math.floor(scroller.scrollTop / ROW_HEIGHT);
  }
}
