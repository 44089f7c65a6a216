import { AddonHooks } from "../../lib/addon-hooks.ts";
import type { EditorAction, RootState } from "../../reducers/store.ts";

type ActionType = EditorAction["type"];

/** What add-ons are told when parts of the interface were mounted anew, so that they find their places again. */
export const REMOUNT_ACTIONS = [
  "fontsLoaded/SET_FONTS_LOADED",
  "zorbel-gui/locales/SELECT_LOCALE",
  "zorbel-gui/mode/SET_PLAYER",
  "zorbel-gui/mode/SET_FULL_SCREEN",
  "zorbel-gui/StageSize/SET_STAGE_SIZE",
] as const satisfies readonly ActionType[];
type RemountType = (typeof REMOUNT_ACTIONS)[number];

/** Any action may carry a mark by which its sender knows it again. */
type Marked<Action> = Action & { meta?: unknown };

/** Actions of the types above may be made up and then have no fields: the state tells what holds. */
type Heard<Action> = Action extends { type: RemountType } ? Pick<Action, "type"> & Partial<Action> : Action;

export interface StateChange<Type extends ActionType = ActionType> {
  action: Marked<Heard<Extract<EditorAction, { type: Type }>>>;
  prev: RootState | undefined;
  next: RootState;
}

type Listener = (event: CustomEvent<StateChange>) => void;
interface StateEvents {
  addEventListener(type: "statechanged", listener: Listener): void;
  removeEventListener(type: "statechanged", listener: Listener): void;
  dispatchEvent(event: CustomEvent<StateChange>): boolean;
}

/** The editor's store as add-ons see it. Sends "statechanged" for every action, from inside the store's reduction. */
export class AppStateBridge extends (EventTarget as new () => StateEvents) {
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

  dispatch(action: Marked<EditorAction>): void {
    const dispatch = () => AddonHooks.appStateStore!.dispatch(action);
    // The store takes no action while it reduces another one.
    if (this._isInReducer) queueMicrotask(dispatch);
    else dispatch();
  }

  /** Calls the listener for every action of these types. Returns how to stop. */
  on<Type extends ActionType>(types: readonly Type[], listener: (change: StateChange<Type>) => void): () => void {
    const isWanted = (change: StateChange): change is StateChange<Type> =>
      (types as readonly ActionType[]).includes(change.action.type);
    const handle: Listener = ({ detail }) => void (isWanted(detail) && listener(detail));
    this.addEventListener("statechanged", handle);
    return () => this.removeEventListener("statechanged", handle);
  }

  /** Nothing to do: the bridge is there from the start. */
  initialize(): void {}

  send(detail: StateChange): void {
    this.dispatchEvent(new CustomEvent("statechanged", { detail }));
  }
}

export const stateBridge = new AppStateBridge();
