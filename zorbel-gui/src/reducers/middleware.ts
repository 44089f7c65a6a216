import type { Dispatch, Middleware, UnknownAction } from "redux";
import { hasMessages, loadMessages } from "../lib/locales/messages.ts";
import { reportUsage } from "../lib/usage.ts";
import { nextStep } from "./cards.ts";
import { deactivateColorPicker } from "./color-picker.ts";
import { closeCustomBlockEditor } from "./custom-procedures.ts";
import { selectLocale } from "./locales.ts";
import type { EditorAction, RootState } from "./store.ts";

const DEFAULT_INTERVAL = 300;

/**
 * Thins out bursts of actions that carry `meta.throttle`: the first passes at once, the last when the interval ends.
 * The mark is the interval in milliseconds, or true.
 */
export const throttleActions: Middleware = () => (next) => {
  const bursts = new Map<string, { latest?: UnknownAction }>();
  const pass = (action: UnknownAction, interval: number) => {
    bursts.set(action.type, {});
    setTimeout(() => {
      const { latest } = bursts.get(action.type)!;
      bursts.delete(action.type);
      if (latest) pass(latest, interval);
    }, interval);
    return next(action);
  };
  return (action) => {
    const { type, meta } = action as UnknownAction & { meta?: { throttle?: unknown } };
    if (!meta?.throttle) return next(action);
    const burst = bursts.get(type);
    if (!burst)
      return pass(action as UnknownAction, typeof meta.throttle === "number" ? meta.throttle : DEFAULT_INTERVAL);
    burst.latest = action as UnknownAction;
    return action;
  };
};

/** Answers those who asked for a colour or a custom block, once the store has closed the picker or the dialog. */
export const callBack: Middleware<unknown, RootState, Dispatch> = (store) => (next) => (action) => {
  const before = store.getState().zorbelGui;
  const result = next(action);
  const sent = action as EditorAction;
  if (sent.type === deactivateColorPicker.type && sent.color) before.colorPicker.callback?.(sent.color);
  if (sent.type === closeCustomBlockEditor.type) before.customProcedures.callback?.(sent.mutation);
  if (sent.type === nextStep.type && before.cards.activeDeckId !== null) {
    reportUsage("how-to", "next step", `${before.cards.activeDeckId} - ${before.cards.step}`);
  }
  return result;
};

/**
 * A change of language waits until the texts of that language are there, the first time that it is chosen. The last choice
 * counts, whichever texts arrive last.
 */
export const loadLanguage: Middleware = () => (next) => {
  let latest: unknown;
  return (action) => {
    const sent = action as EditorAction;
    if (sent.type !== selectLocale.type) return next(action);
    latest = action;
    if (hasMessages(sent.locale)) return next(action);
    return loadMessages(sent.locale).then(() => (latest === action ? next(action) : action));
  };
};
