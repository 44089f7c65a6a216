import { AddonHooks } from "../../lib/addon-hooks.ts";
import type { EditorAction, RootState } from "../../reducers/store.ts";

export interface StateChange {
  action: EditorAction | { type: string; meta: { synthetic: true; reason: string } };
  prev: RootState | undefined;
  next: RootState;
}

/** The editor's store as add-ons see it. Sends "statechanged" for every action, from inside the store's reduction. */
export class AppStateBridge extends EventTarget {
  _isInReducer = false;
  _nextState: RootState | null = null;

  constructor() {
    super();
    AddonHooks.appStateReducer = (action, prev, next) => {
      this._isInReducer = true;
      this._nextState = next;
      try {
        this.send({ action, prev, next });
      } finally {
        this._isInReducer = false;
        this._nextState = null;
      }
    };
  }

  get state(): RootState {
    return this._nextState ?? AddonHooks.appStateStore!.getState();
  }

  dispatch(action: EditorAction): void {
    const dispatch = () => AddonHooks.appStateStore!.dispatch(action);
    // The store takes no action while it reduces another one.
    if (this._isInReducer) queueMicrotask(dispatch);
    else dispatch();
  }

  /** Calls the listener for every action of these types. Returns how to stop. */
  on(types: readonly string[], listener: (change: StateChange) => void): () => void {
    const handle = ({ detail }: CustomEvent<StateChange>) => types.includes(detail.action.type) && listener(detail);
    this.addEventListener("statechanged", handle as (event: Event) => void);
    return () => this.removeEventListener("statechanged", handle as (event: Event) => void);
  }

  /** Nothing to do: the bridge is there from the start. */
  initialize(): void {}

  send(detail: StateChange): void {
    this.dispatchEvent(new CustomEvent("statechanged", { detail }));
  }
}

export const stateBridge = new AppStateBridge();
