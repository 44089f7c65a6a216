/*
 * Lists the variables of the edited sprite and of the stage in two tables that can be searched and
 * edited in place. `refresh` lets each `Section` match its rows to the project, then updates the
 * values, unless a field is in use. Rows are filled late: the first ones at once, the rest when
 * the observer reports them near the view. Edits run the other way, from a row through the
 * callbacks made in `makeRow` to the virtual machine. After `close` the same panel can be opened
 * again, with new rows.
 */
import searchIcon from "lucide-static/icons/search.svg?raw";
import type { Target } from "#runtime/model/target.ts";
import { BROADCAST, type Variable } from "#runtime/model/variable.ts";
import { element } from "#runtime/util/element.ts";
import { colouredIcon } from "#widgets/icons/index.ts";
import assetPanelStyles from "../../../components/assets/asset-panel/asset-panel.module.css";
import type { AddonPublicAPI } from "../../api.ts";
import { renameVariable } from "./rename.ts";
import { VariableRow } from "./variable-row.ts";

/** Part of the time that long lists may take from the project. */
const SHARE = 0.1;

/** As many rows are there at once; the others are filled when they come into view. */
const AT_ONCE = 50;

/**
 * Broadcast messages are kept among a target's variables, too, and are left out here. Without a
 * target the list is empty.
 */
const variablesOf = (target: Target | null): Variable[] =>
  Object.values(target?.variables ?? {}).filter(({ type }) => type !== BROADCAST);

/** The variables of one target below a heading. */
class Section {
  readonly heading: HTMLElement;
  readonly table = element("table", "");
  rows: VariableRow[] = [];
  private target: Target | null = null;

  constructor(
    title: string,
    private readonly makeRow: (variable: Variable, target: Target) => VariableRow,
  ) {
    this.heading = element("h2", "za-var-manager-heading", title);
  }

  /** Rows of variables that are still there stay. Tells whether any came or went. */
  follow(target: Target | null): boolean {
    const variables = variablesOf(target);
    // Compares the objects themselves and their places, so a variable made anew under the same id,
    // or another order, counts as a change.
    const isShown = (variable: Variable, i: number) => variable === this.rows[i]?.variable;
    if (target === this.target && variables.length === this.rows.length && variables.every(isShown)) return false;
    // Rows are reused only within one target. Their callbacks are bound to the target they were
    // made for.
    const known = new Map(target === this.target ? this.rows.map((row) => [row.variable, row]) : []);
    this.target = target;
    this.rows = variables.map((variable) => known.get(variable) ?? this.makeRow(variable, target!));
    // These rows are not in view yet, so they have to be forced to show. Rows that are already
    // filled are left to `refresh`.
    for (const row of this.rows.slice(0, AT_ONCE)) if (row.isEmpty) row.show(true);
    this.table.replaceChildren(...this.rows.map((row) => row.element));
    return true;
  }

  filter(wanted: string): void {
    for (const { element: row, variable } of this.rows) row.hidden = !variable.name.toLowerCase().includes(wanted);
    // With no rows at all `every` is true, so an empty section has no heading.
    this.heading.hidden = this.rows.every((row) => row.element.hidden);
  }
}

/** The variables and lists of the edited sprite, and those of all sprites. */
export class VariablesPanel {
  readonly root = element("div", "");
  private readonly search = element("input", "");
  private readonly local: Section;
  private readonly global: Section;
  /**
   * Leads from a table row in the page back to its object, for the observer and for `commit`.
   */
  private readonly rows = new WeakMap<Element, VariableRow>();
  private readonly observer: IntersectionObserver;
  private restUntil = 0;

  constructor(private readonly api: AddonPublicAPI) {
    const { msg } = api;
    const { tab } = api.addon;
    const { root, search } = this;
    const makeRow = (variable: Variable, target: Target) => this.makeRow(variable, target);
    this.local = new Section(msg("for-this-sprite"), makeRow);
    this.global = new Section(msg("for-all-sprites"), makeRow);
    // The margin reports rows 100 pixels before they scroll into view, so that they are filled by
    // then.
    this.observer = new IntersectionObserver((entries) => this.handleSeen(entries), { root, rootMargin: "100px 0px" });

    search.className = tab.zorbelClass("input_input-form", { others: "za-var-manager-searchbox" });
    Object.assign(search, {
      ariaLabel: msg("search"),
      autocomplete: "off",
      placeholder: msg("search"),
      spellcheck: false,
    });
    search.style.backgroundImage = `url("${colouredIcon(searchIcon, "#999999")}")`;
    search.addEventListener("input", () => this.filter());

    root.className = `${assetPanelStyles.wrapper} za-var-manager`;
    root.dataset.zaId = "addon-variable-manager";
    root.role = "tabpanel";
    root.append(search, ...[this.local, this.global].flatMap(({ heading, table }) => [heading, table]));
    for (const type of ["focusin", "focusout"]) {
      // When the focus moves from field to field, `focusout` removes the class and `focusin` sets
      // it again. The search box does not count as editing.
      root.addEventListener(type, () => root.classList.toggle("freeze", type === "focusin" && this.isEditing));
    }
  }

  /** Whether the user is in one of the fields, which then all stay as they are. */
  private get isEditing(): boolean {
    return document.activeElement?.matches(".za-var-manager td :is(input, textarea)") ?? false;
  }

  private makeRow(variable: Variable, target: Target): VariableRow {
    const { vm } = this.api.addon.tab.traps;
    // Another project may have come while the user was typing.
    const isPresent = () =>
      vm.runtime.getTargetById(target.id) === target && target.variables[variable.id] === variable;
    const row = new VariableRow(variable, {
      msg: this.api.msg,
      // The check runs when the user leaves the field, not when the row is made, so text meant for
      // a replaced variable is dropped.
      onRename: (name) => isPresent() && renameVariable(vm, variable, target, name),
      onWrite: (value) => isPresent() && vm.setVariableValue(target.id, variable.id, value),
    });
    this.rows.set(row.element, row);
    this.observer.observe(row.element);
    return row;
  }

  private handleSeen(entries: IntersectionObserverEntry[]): void {
    for (const { isIntersecting, target } of entries) {
      const row = this.rows.get(target)!;
      row.isVisible = isIntersecting;
      // While the user is typing, filled rows stay as they are, but an empty one that scrolls into
      // view would be a gap.
      if (!this.isEditing || row.isEmpty) row.show();
    }
  }

  private filter(): void {
    const wanted = this.search.value.toLowerCase();
    for (const section of [this.local, this.global]) section.filter(wanted);
  }

  /** Shows what the project has now. */
  refresh(): void {
    if (!this.root.isConnected || this.isEditing) return;
    const start = performance.now();
    const { editingTarget, runtime } = this.api.addon.tab.traps.vm;
    const stage = runtime.getTargetForStage();
    // Both calls stand in an array so that the second runs even if the first reports a change. For
    // the stage the upper section gets no target.
    const hasChanged = [
      this.local.follow(editingTarget === stage ? null : editingTarget),
      this.global.follow(stage ?? null),
    ];
    // New rows come unfiltered, and a heading may have gained or lost its last row.
    if (hasChanged.includes(true)) this.filter();
    // Rows that come or go are handled above on every refresh; only the values wait.
    if (start < this.restUntil) return;
    for (const row of [...this.local.rows, ...this.global.rows]) row.show();
    // If showing the rows took 5 ms, the next round may start 50 ms after this one did, which
    // keeps the work to about a tenth of the time.
    this.restUntil = start + (performance.now() - start) / SHARE;
  }

  /** The project is saved or sent with what is being typed. */
  commit(): void {
    const row = document.activeElement?.closest("tr");
    if (row) this.rows.get(row)?.commit();
  }

  open(container: Element): void {
    // Appending the root again where it already is would move it and lose the focus.
    if (this.root.parentElement !== container) container.append(this.root);
    this.refresh();
  }

  close(): void {
    const { activeElement } = document;
    // What was typed is kept.
    if (this.root.contains(activeElement)) (activeElement as HTMLElement).blur();
    this.root.remove();
    // Forgetting the target as well as the rows matters: the observer drops all its elements
    // below, and only rows made anew are observed again.
    for (const section of [this.local, this.global]) section.follow(null);
    this.observer.disconnect();
  }
}
