import { LIST, type Variable } from "#runtime/model/variable.ts";
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI } from "../../api.ts";
import { ListField } from "./list-field.ts";
import { isLongerThan } from "./list-text.ts";

/** Letters of values that are shown only when the user asks for them. */
const TOO_MANY = { list: 5_000_000, plain: 1_000_000 };

interface Options {
  msg: AddonPublicAPI["msg"];
  /** Both are called when the user leaves a field. */
  onRename(name: string): void;
  onWrite(value: unknown): void;
}

function leaveOnEnter(field: HTMLInputElement): void {
  field.addEventListener("keydown", ({ isComposing, key }) => {
    if (key === "Enter" && !isComposing) field.blur();
  });
}

/** A field of one line for a value that is no list. */
class PlainField {
  readonly field = element("input", "za-var-manager-value-input");
  readonly element = this.field;
  private text = "";
  private isEdited = false;

  constructor(
    private readonly value: () => unknown,
    private readonly write: (text: string) => void,
  ) {
    const { field } = this;
    leaveOnEnter(field);
    // While another field was edited it did not follow, and out of view neither.
    field.addEventListener("focus", () => {
      const before = field.value;
      this.show();
      // As the keyboard has selected the old value. The mouse puts the cursor somewhere afterwards.
      if (field.value !== before) field.select();
    });
    field.addEventListener("input", () => {
      this.isEdited = true;
    });
    field.addEventListener("blur", () => {
      // The field has left out line breaks, which the value keeps as long as nobody edits it. A value that a script, or
      // somebody else in a room, has set meanwhile stays.
      if (this.isEdited) this.commit();
      else if (String(value()) === this.text) write(this.text);
      this.show();
    });
  }

  commit(): void {
    if (!this.isEdited) return;
    this.isEdited = false;
    this.text = this.field.value;
    this.write(this.text);
  }

  show(): void {
    const text = String(this.value());
    if (text !== this.text) this.text = this.field.value = text;
  }
}

/** A variable or list with its name and value, both to be edited in place. It is empty until it is shown first. */
export class VariableRow {
  readonly element = element("tr", "");
  /** Whether the user sees it. */
  isVisible = false;
  private readonly name = element("input", "");
  /** Otherwise it may be an old name: others rename variables, too. */
  private isNameEdited = false;
  private value: PlainField | ListField | null = null;
  private ignoresLimit = false;

  constructor(
    readonly variable: Variable,
    private readonly options: Options,
  ) {}

  get isEmpty(): boolean {
    return this.value === null;
  }

  private fill(): PlainField | ListField {
    const { name, variable } = this;
    const { msg, onWrite } = this.options;
    const made =
      variable.type === LIST ? new ListField(() => this.items, onWrite) : new PlainField(() => variable.value, onWrite);
    const { element: value, field } = made;
    field.id = `za-variable-manager-${variable.id}`;
    for (const each of [name, field]) Object.assign(each, { autocomplete: "off", spellcheck: false });
    leaveOnEnter(name);
    name.addEventListener("input", () => {
      this.isNameEdited = true;
    });
    name.addEventListener("blur", () => {
      this.commit();
      name.value = variable.name;
    });
    const tooBig = element("button", "za-var-manager-too-big", msg("too-big"));
    tooBig.addEventListener("click", () => {
      this.ignoresLimit = true;
      this.show(true);
    });
    const nameCell = element("td", "za-var-manager-name", name);
    this.element.append(nameCell, element("td", "za-var-manager-value", value, tooBig));
    return made;
  }

  private get items(): readonly unknown[] {
    const { value } = this.variable;
    return Array.isArray(value) ? value : [];
  }

  private get isTooBig(): boolean {
    const { type, value } = this.variable;
    if (this.ignoresLimit) return false;
    return type === LIST
      ? isLongerThan(this.items, TOO_MANY.list)
      : typeof value === "string" && value.length > TOO_MANY.plain;
  }

  /** Hands on what is being typed. */
  commit(): void {
    const { isNameEdited, name, options, value } = this;
    this.isNameEdited = false;
    if (isNameEdited) options.onRename(name.value);
    value?.commit();
  }

  /** Shows the present name and value, unless nobody would see them. */
  show(isForced = false): void {
    if (!this.isVisible && !isForced) return;
    const { isTooBig, name, variable } = this;
    this.value ??= this.fill();
    const { value } = this;
    if (name.value !== variable.name || !value.field.ariaLabel) {
      name.value = name.title = value.field.ariaLabel = variable.name;
    }
    this.element.dataset.tooBig = String(isTooBig);
    if (!isTooBig) value.show();
  }
}
