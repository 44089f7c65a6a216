/*
 * Lists the variables of the edited target and of the stage, in fields that follow the project and
 * write back what is typed. `refresh` runs after steps while the tab is shown: it rebuilds the
 * rows if the set of variables has changed, and otherwise has each `VariableRow` bring its own
 * field up to date. A field with the focus is left alone by both, so the project does not
 * overwrite what the user is typing. Checked rows show their values; the others keep just their
 * names.
 */
import variableIcon from "lucide-static/icons/variable.svg?raw";
import type { Target } from "#runtime/model/target.ts";
import { BROADCAST, LIST, type Variable } from "#runtime/model/variable.ts";
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI } from "../../api.ts";
import { afterStep } from "../../shared/after-step.ts";
import { createHeaderTab, type DebuggerTab } from "./header.ts";

const INTERVAL = 100;
/** Part of the time that long lists may take from the project. */
const SHARE = 0.1;
/** Lists show no more items. The browser lays out all lines of a field, and long ones would hold the whole editor. */
const MOST_ITEMS = 1000;

class VariableRow {
  readonly root: HTMLElement;
  private readonly box = element("input", "za-debugger-variable-checkbox");
  private readonly container: HTMLElement;
  private readonly field: HTMLInputElement | HTMLTextAreaElement;
  /** Says which items of a long list are shown. */
  private readonly part = element("div", "za-debugger-variable-part");
  /**
   * How many items at the start of the list the field stands for. `withRest` cuts the list there,
   * so this has to change along with the text of the field.
   */
  private shownItems = 0;

  constructor(
    readonly variable: Variable,
    target: Target,
    private readonly setValue: (targetId: string, variable: Variable, value: unknown) => void,
    onCheck: () => void,
    public checked: boolean,
  ) {
    const { isCloud, name, type } = variable;
    const isList = type === LIST;
    this.field = isList
      ? element("textarea", "za-debugger-variable-value za-debugger-variable-list")
      : element("input", "za-debugger-variable-value");
    if (this.field instanceof HTMLTextAreaElement) this.field.rows = 3;
    Object.assign(this.field, { spellcheck: false, ariaLabel: name });
    this.field.addEventListener("input", () => {
      const { value } = this.field;
      this.setValue(target.id, variable, isList ? this.withRest(value.split("\n")) : value);
    });
    // Done with typing: the field follows the project again.
    this.field.addEventListener("keydown", (event) => {
      const { isComposing, key } = event as KeyboardEvent;
      // In a list Enter begins a new item. While an input method is composing, Enter belongs to
      // that and must not end the typing.
      if (!isList && key === "Enter" && !isComposing) this.field.blur();
    });
    this.box.type = "checkbox";
    this.box.addEventListener("change", () => {
      this.checked = this.box.checked;
      // The field was not kept up to date while it was hidden, so it gets the present value before
      // `onCheck` moves the row.
      this.show();
      onCheck();
    });
    const title = element("div", "za-debugger-variable-name", isCloud ? `${name} ☁` : name);
    title.title = name;
    this.container = element("div", "za-debugger-variable-value-container", this.field, this.part);
    this.part.dir = "ltr";
    this.root = element("div", "za-debugger-variable-row", element("label", "", this.box, title), this.container);
    this.show();
  }

  /** The items that are not shown stay as they are. */
  private withRest(items: string[]): unknown[] {
    // With 1000 of 2500 items shown, a line added by the user gives 1001 items from the field and
    // 1500 from the rest. The count then becomes 1001, or the next input would take the item at
    // the border twice.
    const { value } = this.variable;
    const rest = Array.isArray(value) ? value.slice(this.shownItems) : [];
    this.shownItems = items.length;
    return items.concat(rest);
  }

  show(): void {
    const { box, checked, container, field, part, root, variable } = this;
    box.checked = checked;
    root.classList.toggle("za-debugger-variable-unchecked", !checked);
    container.hidden = !checked;
    // Writing to a focused field would disturb the caret and the text being typed. Rows that
    // nobody sees are skipped to save time, and catch up at a later call.
    if (!checked || root.hidden || field === document.activeElement) return;
    const { value } = variable;
    const items = Array.isArray(value) ? value.slice(0, MOST_ITEMS) : [value];
    const text = items.join("\n");
    // Writing the same text again would only make the browser do needless work.
    if (field.value !== text) field.value = text;
    if (!Array.isArray(value)) return;
    this.shownItems = items.length;
    // For 2500 items this reads `1–1000 / 2500`. It is emptied again once the list is short enough
    // to be shown whole.
    part.textContent = items.length < value.length ? `1–${items.length} / ${value.length}` : "";
  }
}

export function createVariablesTab({ addon, msg }: AddonPublicAPI): DebuggerTab {
  const { vm } = addon.tab.traps;
  const { runtime } = vm;
  const search = element("input", "za-debugger-variables-search");
  Object.assign(search, { placeholder: msg("search-variables"), ariaLabel: msg("search-variables"), type: "search" });
  const uncheckAll = element("button", "za-debugger-variables-uncheck-all", msg("uncheck-all"));
  const sections = [msg("for-this-sprite"), msg("for-all-sprites")].map((title) => ({
    heading: element("h2", "za-debugger-variables-heading", title),
    list: element("div", "za-debugger-variables-list"),
    rows: [] as VariableRow[],
  }));

  let isShown = false;
  let restUntil = 0;
  /** What the rows were made for. */
  let listed = "";

  const variablesOf = (target: Target | null | undefined): Variable[] =>
    Object.values(target?.variables ?? {}).filter(({ type }) => type !== BROADCAST);

  const filter = () => {
    const wanted = search.value.toLowerCase();
    for (const row of sections.flatMap(({ rows }) => rows)) {
      // A row that comes back into view here may hold an old value until the next `refresh`, since
      // `show` passes over hidden rows.
      row.root.hidden = !row.variable.name.toLowerCase().includes(wanted);
    }
  };
  const sort = () => {
    for (const section of sections) {
      // Checked rows come first. The sort is stable, so rows of the same kind keep their order,
      // and `append` moves the elements that are already there.
      section.rows.sort((one, other) => Number(other.checked) - Number(one.checked));
      section.list.append(...section.rows.map(({ root }) => root));
    }
  };
  const setValue = (targetId: string, { id }: Variable, value: unknown) => vm.setVariableValue(targetId, id, value);

  const rebuild = (targets: readonly (Target | null | undefined)[]) => {
    // Taken from the old rows before they are replaced. Only variables listed just now are
    // remembered, so one that was missing from the list in between comes back checked.
    const unchecked = new Set(
      sections.flatMap(({ rows }) => rows.filter(({ checked }) => !checked).map(({ variable }) => variable.id)),
    );
    for (const [i, section] of sections.entries()) {
      section.rows = variablesOf(targets[i]).map(
        (variable) => new VariableRow(variable, targets[i]!, setValue, sort, !unchecked.has(variable.id)),
      );
      section.list.replaceChildren(...section.rows.map(({ root }) => root));
      section.heading.hidden = section.rows.length === 0;
    }
    // New rows start out visible, whatever stands in the search field.
    filter();
  };

  const refresh = () => {
    if (!isShown || performance.now() < restUntil) return;
    const start = performance.now();
    const targets = [vm.editingTarget, runtime.getTargetForStage()];
    // Ids, names and the cloud mark decide whether rows are rebuilt. Values are left out, or each
    // change of a variable would replace all elements.
    const present = JSON.stringify(
      targets.map((target) => [target?.id, variablesOf(target).map(({ id, isCloud, name }) => [id, name, isCloud])]),
    );
    // Nobody loses the field into which he is typing.
    const isTyping = sections.some(({ list }) => list.contains(document.activeElement));
    // During typing `listed` keeps its old text too, so the rebuild is made up for by the first
    // refresh after the focus has left.
    if (present !== listed && !isTyping) {
      listed = present;
      rebuild(targets);
    }
    for (const row of sections.flatMap(({ rows }) => rows)) row.show();
    // If this took 10 ms, the next refresh comes no sooner than 100 ms after the start of this
    // one.
    restUntil = start + (performance.now() - start) / SHARE;
  };
  // Ticks go on while nothing runs and while the project is paused.
  afterStep(addon, refresh, INTERVAL);

  search.addEventListener("input", filter);
  uncheckAll.addEventListener("click", () => {
    // Rows hidden by the search are unchecked as well. Setting `checked` from code fires no
    // `change` event, so sorting is done once, at the end.
    for (const row of sections.flatMap(({ rows }) => rows)) {
      row.checked = false;
      row.show();
    }
    sort();
  });

  return {
    tab: createHeaderTab(addon.tab, { icon: variableIcon, text: msg("tab-variables") }),
    content: element(
      "div",
      "za-debugger-variables",
      element("div", "za-debugger-variables-header", search, uncheckAll),
      ...sections.flatMap(({ heading, list }) => [heading, list]),
    ),
    buttons: [],
    show() {
      isShown = true;
      // Opening the tab must not wait for the rest that an earlier refresh has earned.
      restUntil = 0;
      refresh();
    },
    hide() {
      isShown = false;
    },
  };
}
