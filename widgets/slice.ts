import type { Reducer } from "redux";

/** Makes the actions of one type. */
export interface ActionCreator<Type extends string = string, Values extends unknown[] = never[], Fields = unknown> {
  (...values: Values): { type: Type } & Fields;
  readonly type: Type;
}

/** An action: its type, and a function that gives the fields beside it. Add-ons rely on the names of both. */
export function action<Type extends string, Values extends unknown[] = [], Fields extends object = {}>(
  type: Type,
  fields?: (...values: Values) => Fields,
): ActionCreator<Type, Values, Fields> {
  const create = (...values: Values) => ({ type, ...fields?.(...values) }) as { type: Type } & Fields;
  return Object.assign(create, { type });
}

/** A slice's reducer. An action that it has no handler for returns the same state. */
export interface Slice<State, Handled extends { type: string }> extends Reducer<State, Handled> {
  /** The same slice with one more handler, which computes the state anew for the actions of this creator. */
  on<Creator extends ActionCreator>(
    creator: Creator,
    handle: (state: State, action: NoInfer<ReturnType<Creator>>) => State,
  ): Slice<State, Handled | ReturnType<Creator>>;
}

/** A part of the store with its start, ready for handlers: `slice(start).on(creator, handler).on(…)`. */
export const slice = <State>(start: State): Slice<State, never> => withHandlers(start, new Map());

function withHandlers<State>(start: State, handlers: ReadonlyMap<string, (state: State, action: any) => State>) {
  const reduce = (state = start, sent: { type: string }) => {
    const handle = handlers.get(sent.type);
    return handle ? handle(state, sent) : state;
  };
  const on: Slice<State, never>["on"] = ({ type }, handle) => withHandlers(start, new Map(handlers).set(type, handle));
  return Object.assign(reduce, { on });
}
