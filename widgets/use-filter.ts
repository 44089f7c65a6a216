import { useSyncExternalStore } from "react";
import type { Filter } from "./hook-point.ts";

/** The filtered value; the component draws again when an entry comes, goes or reports a change. */
export function useFilter<Value, Context>(filter: Filter<Value, Context>, value: Value, context: Context): Value {
  useSyncExternalStore(filter.subscribe, () => filter.version);
  return filter.apply(value, context);
}
