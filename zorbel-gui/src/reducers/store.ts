import { combineReducers, createStore, type Reducer, type Store } from "redux";
import { ZorbelPaintReducer } from "#paint-editor/store/reducer.ts";
import { AddonHooks } from "../lib/addon-hooks.ts";
import { guiMiddleware, guiReducer } from "./gui.ts";
import { localesReducer } from "./locales.ts";

const rootReducer = combineReducers({
  locales: localesReducer,
  zorbelGui: guiReducer,
  zorbelPaint: ZorbelPaintReducer,
});

export type RootState = ReturnType<typeof rootReducer>;
/** Every action of the editor. Its type tells its fields, also to code that names the type in plain text. */
export type EditorAction = Parameters<typeof rootReducer>[1];

export interface AppStore extends Store<RootState, EditorAction> {
  /** Takes no misspelt field, where Redux would let it pass as one more. */
  dispatch(action: EditorAction): any;
}

/** Add-ons hear of every reduction from inside it. */
const observedReducer: Reducer<RootState, EditorAction> = (state, action) => {
  const next = rootReducer(state, action);
  AddonHooks.appStateReducer(action, state, next);
  return next;
};

/** Builds the window's one store and hands it to add-ons and page scripts. */
export function createAppStore(initialState: Omit<RootState, "zorbelPaint">): AppStore {
  // The paint editor's part begins by itself.
  const store = createStore(observedReducer, initialState as RootState, guiMiddleware);
  AddonHooks.appStateStore = store;
  (globalThis as { AppStateStore?: AppStore }).AppStateStore = store;
  return store;
}
