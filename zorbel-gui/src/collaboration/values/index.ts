import type { Target } from "#runtime/model/target.ts";
import { BROADCAST, LIST, type Variable } from "#runtime/model/variable.ts";
import { mergeEntries } from "#runtime/util/merge-entries.ts";
import { originalsOf, targetIds } from "../assets/items.ts";
import { digestOf } from "../edits/digest.ts";
import { OwnValues } from "../edits/own-values.ts";
import type { EditPayloads } from "../messages.ts";
import type { Collaboration } from "../room/room.ts";

/** Moving a slider changes a value many times a second. */
const PAUSE = 50;
/** More than any list has. */
const MOST_ITEMS = 1_000_000;

const isValue = (value: unknown): boolean =>
  typeof value === "string" || typeof value === "boolean" || Number.isFinite(value);
const fits = ({ type }: Variable, value: unknown): boolean =>
  type === LIST ? Array.isArray(value) && value.length <= MOST_ITEMS && value.every(isValue) : isValue(value);

/** As project files hold it: there is no infinity in JSON, and blocks read its name as the same number. */
const written = (value: unknown): unknown => {
  if (Array.isArray(value)) return value.map(written);
  return typeof value === "number" && !Number.isFinite(value) ? String(value) : value;
};

/** Those that a project keeps and no cloud server does. */
const variablesOf = (target: Target): Variable[] =>
  Object.values(target.variables).filter(({ type, isCloud }) => type !== BROADCAST && !isCloud);

/**
 * What stands in variables and lists. What people write there, with sliders, on the stage and from files, is told at once;
 * what scripts compute when they have come to an end.
 */
class SharedValues {
  /** What the others have, as digests. */
  #told = new WeakMap<Variable, number>();
  /** Written by hand, and still to be told, with what stood there before. */
  readonly #written = new Map<Variable, unknown>();
  readonly #own: OwnValues;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isRunning = false;

  constructor(readonly collaboration: Collaboration) {
    const { vm, edits, parts } = collaboration;
    const { runtime } = vm;
    this.#own = new OwnValues(collaboration);
    runtime.on("PROJECT_LOADED", () => {
      this.#told = new WeakMap();
    });
    runtime.on("PROJECT_RUN_START", () => {
      this.#isRunning = true;
      for (const variable of this.#all()) {
        if (!this.#told.has(variable)) this.#told.set(variable, digestOf(written(variable.value)));
      }
    });
    runtime.on("PROJECT_RUN_STOP", () => {
      this.#isRunning = false;
      for (const variable of this.#all()) {
        if (digestOf(written(variable.value)) !== this.#told.get(variable)) this.#tell(variable, { byScripts: true });
      }
    });

    runtime.on("VALUE_WRITTEN", (variable, former) => {
      if (variable.isCloud) return;
      if (!this.#written.has(variable)) this.#written.set(variable, variable.type === LIST ? written(former) : null);
      this.#timer ??= setTimeout(() => this.#tellWritten(), PAUSE);
    });
    edits.localWork.push({ flush: () => this.#tellWritten() });

    edits.register("value-change", (event) => {
      const { byScripts } = event;
      const variable = this.#find(event);
      if (variable && collaboration.room.isHost) this.#putTogether(variable, event);
      const { value } = event;
      // This user's own value comes later in the host's order, or his scripts are busy with it.
      if (variable && !this.#own.holds(this.#nameOf(variable)) && !(byScripts && this.#isRunning))
        this.#take(variable, value);
    });
    parts.push({
      name: "values",
      isLive: true,
      isToldLate: true,
      list: targetIds,
      read: (_vm, key) =>
        Object.fromEntries(
          variablesOf(runtime.getTargetById(key)!).map(({ id, value }) => [id, written(value)] as const),
        ),
      write: (_vm, key, state) => {
        // A sprite's own one may have the id of one for all.
        const { variables = {} } = runtime.getTargetById(key) ?? {};
        for (const [id, value] of Object.entries(state as object)) {
          const variable = Object.hasOwn(variables, id) && variables[id];
          if (variable) this.#take(variable, value);
        }
      },
    });
  }

  #all(): Variable[] {
    return originalsOf(this.collaboration.vm).flatMap(variablesOf);
  }

  /** A sprite's own one may have the id of one for all. Somebody may have given it to another sprite meanwhile. */
  #find({ targetId, variableId }: Pick<EditPayloads["value-change"], "targetId" | "variableId">): Variable | undefined {
    const found = this.#all().filter(({ id }) => id === variableId);
    return found.find((variable) => this.#holderOf(variable) === targetId) ?? found[0];
  }

  #holderOf(variable: Variable): string | undefined {
    return originalsOf(this.collaboration.vm).find(({ variables }) => variables[variable.id] === variable)?.id;
  }

  #nameOf(variable: Variable): string {
    return `${this.#holderOf(variable)}/${variable.id}`;
  }

  #tellWritten(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const written = [...this.#written];
    this.#written.clear();
    for (const [variable, was] of written) this.#tell(variable, was === null ? {} : { was });
  }

  /**
   * Two people have written into one list at the same moment. The host puts together what they did, and tells the later one
   * too. Where both changed the same entry, his version counts.
   */
  #putTogether(variable: Variable, event: EditPayloads["value-change"]): void {
    const { value, was } = event;
    const now = written(variable.value);
    if (variable.type !== LIST || !fits(variable, value) || !fits(variable, was) || digestOf(was) === digestOf(now))
      return;
    const versions = { base: was, ours: now, theirs: value } as Parameters<typeof mergeEntries>[0];
    event.value = mergeEntries(versions, ({ theirs }) => theirs).entries;
    const { edits } = this.collaboration;
    void edits.inOrder(() => this.#tell(variable));
  }

  #tell(variable: Variable, how: { byScripts?: true; was?: unknown } = {}): void {
    const { edits } = this.collaboration;
    const value = written(variable.value);
    this.#told.set(variable, digestOf(value));
    edits.publish("value-change", { targetId: this.#holderOf(variable), variableId: variable.id, value, ...how });
    this.#own.note(this.#nameOf(variable));
  }

  #take(variable: Variable, value: unknown): void {
    if (!fits(variable, value)) return;
    const { runtime } = this.collaboration.vm;
    variable.value = value;
    this.#told.set(variable, digestOf(value));
    runtime.monitors.refresh();
    runtime.emitProjectChanged();
  }
}

export function installValues(collaboration: Collaboration): void {
  new SharedValues(collaboration);
}
