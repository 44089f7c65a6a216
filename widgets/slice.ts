import type { Reducer } from "redux";

/** Computes a slice anew for one action. The action's fields stand beside its `type`. */
type Handler<State> = (state: State, action: any) => State;

/** A slice's reducer: one handler for each action type. An unknown action returns the same state. */
export function slice<State>(start: State, handlers: Record<string, Handler<State>>): Reducer<State> {
  const byType = new Map(Object.entries(handlers));
  return (state = start, action) => {
    const handler = byType.get(action.type);
    return handler ? handler(state, action) : state;
  };
}
