import { combineReducers, createStore, type Reducer, type Store } from "redux";
import { AddonHooks } from "../lib/addon-hooks.ts";
import { guiMiddleware, guiReducer } from "./gui.ts";
import { localesReducer } from "./locales.ts";

const rootReducer = combineReducers({ locales: localesReducer, zorbelGui: guiReducer });

export type RootState = ReturnType<typeof rootReducer>;
export type AppStore = Store<RootState>;

/** Add-ons hear of every reduction from inside it. */
const observedReducer: Reducer<RootState> = (state, action) => {
  const next = rootReducer(state, action);
  AddonHooks.appStateReducer(action, state, next);
  return next;
};

/** Builds the window's one store and hands it to add-ons and page scripts. */
export function createAppStore(initialState: RootState): AppStore {
  const store = createStore(observedReducer, initialState, guiMiddleware);
  AddonHooks.appStateStore = store;
  (globalThis as { AppStateStore?: AppStore }).AppStateStore = store;
  return store;
}
