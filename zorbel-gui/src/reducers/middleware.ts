import type { Dispatch, Middleware, UnknownAction } from "redux";
import { hasMessages, loadMessages } from "../lib/locales/messages.ts";
import { reportUsage } from "../lib/usage.ts";
import { NEXT_STEP } from "./cards.ts";
import { DEACTIVATE_COLOR_PICKER } from "./color-picker.ts";
import { CLOSE_CUSTOM_BLOCK_EDITOR } from "./custom-procedures.ts";
import { SELECT_LOCALE } from "./locales.ts";
import type { RootState } from "./store.ts";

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
  const { type, color, mutation } = action as UnknownAction & { color?: string; mutation?: Element };
  if (type === DEACTIVATE_COLOR_PICKER && color) before.colorPicker.callback?.(color);
  if (type === CLOSE_CUSTOM_BLOCK_EDITOR) before.customProcedures.callback?.(mutation);
  if (type === NEXT_STEP && before.cards.activeDeckId !== null) {
    reportUsage("how-to", "next step", `${before.cards.activeDeckId} - ${before.cards.step}`);
  }
  return result;
};

/** A change of language waits until the texts of that language are there, the first time that it is chosen. */
export const loadLanguage: Middleware = () => (next) => (action) => {
  const { type, locale } = action as UnknownAction & { locale: string };
  if (type !== SELECT_LOCALE || hasMessages(locale)) return next(action);
  return loadMessages(locale).then(() => next(action));
};
