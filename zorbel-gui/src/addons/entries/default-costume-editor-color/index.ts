/*
 * Gives the paint editor the user's colours where a change of tools would bring its own.
 * `remembered` holds what is to be set: the defaults from the settings at first, then, with
 * persistence, the colours used last. `follow` watches the store, records choices there and, after
 * a change of tools, has `restoreColors` or `replaceResets` put the colours back. Both wait for a
 * microtask, so that the editor's own answer to the change comes first.
 */
import type { ColorStyle } from "#paint-editor/colors/color-style-reducer.ts";
import { type ColorValue, MIXED } from "#paint-editor/colors/color-value.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import type { StateChange } from "../../tab/state-bridge.ts";
import { normalizeColor } from "./normalize-color.ts";
import { toolColors } from "./tool-colors.ts";

const channels = {
  fillColor: {
    /** What the paint editor takes where a tool has no colour. */
    reset: "#9966FF",
    primary: "zorbel-paint/fill-style/CHANGE_FILL_COLOR",
    secondary: "zorbel-paint/fill-style/CHANGE_FILL_COLOR_2",
    gradientType: "zorbel-paint/fill-style/CHANGE_FILL_GRADIENT_TYPE",
  },
  strokeColor: {
    reset: "#000000",
    primary: "zorbel-paint/stroke-style/CHANGE_STROKE_COLOR",
    secondary: "zorbel-paint/stroke-style/CHANGE_STROKE_COLOR_2",
    gradientType: "zorbel-paint/stroke-style/CHANGE_STROKE_GRADIENT_TYPE",
  },
} as const;
type Channel = keyof typeof channels;
const channelNames = Object.keys(channels) as Channel[];

const isColor = (color: ColorValue): boolean => color !== null && color !== MIXED;

async function userscript({ addon: { tab, settings }, console }: AddonPublicAPI): Promise<void> {
  const { redux } = tab;
  const paint = () => redux.state.zorbelPaint;

  // No colour and mixed colours pass through as they are. Text that cannot be read as a colour is
  // reported and counts as no colour.
  const normalize = (color: ColorValue): ColorValue => {
    if (color === null || color === MIXED) return color;
    const normalized = normalizeColor(color);
    if (!normalized) console.warn("Could not normalize color", color);
    return normalized ?? null;
  };
  const readDefault = (id: string): ColorStyle => ({
    primary: normalize(settings.get(id)),
    secondary: null,
    gradientType: "SOLID",
  });
  const readDefaults = () => ({
    fillColor: readDefault("fill"),
    strokeColor: readDefault("stroke"),
    strokeWidth: settings.get("strokeSize") as number,
  });

  let remembered = readDefaults();
  /** The paint editor is answering a change of tools: what it sets is nobody's choice. */
  let isSwitching = false;

  const setColor = (channel: Channel): void => {
    const types = channels[channel];
    // Held here for the whole method: each dispatch below may lead `follow` to put another style
    // into `remembered`.
    const wanted = remembered[channel];
    const { [channel]: current } = paint().color;
    const [primary, secondary] = [normalize(wanted.primary), normalize(wanted.secondary)];
    // Both sides are normalized, so a mere difference in notation, such as `rgb(18,52,86)` for
    // `#123456`, causes no dispatch.
    if (normalize(current.primary) !== primary) redux.dispatch({ type: types.primary, color: primary });
    if (!toolColors[paint().mode]?.hasGradients) return;
    if (normalize(current.secondary) !== secondary) redux.dispatch({ type: types.secondary, color: secondary });
    const { gradientType } = wanted;
    if (current.gradientType !== gradientType) redux.dispatch({ type: types.gradientType, gradientType });
  };
  const setWidth = (needsOutline = false): void => {
    // A remembered width of 0 becomes 1 for a tool that needs an outline, and stays 0 for others;
    // 7 stays 7.
    const strokeWidth = remembered.strokeWidth || (needsOutline ? 1 : 0);
    if (paint().color.strokeWidth === strokeWidth) return;
    redux.dispatch({ type: "zorbel-paint/stroke-width/CHANGE_STROKE_WIDTH", strokeWidth });
  };

  const restoreColors = (): void => {
    const { mode } = paint();
    const tool = toolColors[mode];
    if (!tool) {
      console.warn("unknown tool", mode);
      return;
    }
    if (tool.resetsFill) setColor("fillColor");
    if (!tool.resetsOutline) return;
    setWidth(tool.needsOutline);
    setColor("strokeColor");
  };
  const replaceResets = (before: Record<Channel, ColorStyle>): void => {
    for (const channel of channelNames) {
      // Purple that was there before the change is a colour like others and is left alone. Only
      // where there was none, or a mixed one, does the editor's default count as a reset.
      const wasReset = !isColor(before[channel].primary) && paint().color[channel].primary === channels[channel].reset;
      if (!wasReset) continue;
      if (channel === "strokeColor") setWidth(true);
      setColor(channel);
    }
  };

  const follow = ({ detail: { action, prev, next } }: CustomEvent<StateChange>): void => {
    const before = prev?.zorbelPaint.color;
    if (!before) return;
    const { color } = next.zorbelPaint;
    const isPersistent = (): boolean => settings.get("persistence");
    // Unchanged parts of the state keep their identity, so comparing objects is enough to find a
    // change.
    if (!isSwitching && color !== before && isPersistent()) {
      for (const channel of channelNames) {
        const style = color[channel];
        // Emptying a colour, or selecting shapes of several colours, leaves the last real one
        // remembered.
        if (style !== before[channel] && isColor(style.primary)) remembered[channel] = style;
      }
      if (typeof color.strokeWidth === "number") remembered.strokeWidth = color.strokeWidth;
    }
    if (action.type !== "zorbel-paint/modes/CHANGE_MODE") return;
    // Set after the recording above, so it holds for the actions that follow in the same run of
    // code, until the microtask clears it.
    isSwitching = true;
    queueMicrotask(() => {
      isSwitching = false;
      // The addon may have been turned off since the microtask was queued.
      if (tab.isDisabled) return;
      if (isPersistent()) restoreColors();
      else replaceResets(before);
    });
  };

  settings.addEventListener("change", () => {
    // With persistence the colours used last outrank the settings, so a change of these does not
    // replace them.
    if (!settings.get("persistence")) remembered = readDefaults();
  });
  // The colours are first set once the paint editor has its Paper scope, which may be long after
  // the start; the addon may be off by then.
  await tab.traps.getPaper();
  if (!tab.isDisabled) {
    setColor("fillColor");
    setColor("strokeColor");
    setWidth();
  }
  tab.whileEnabled(() => {
    // Listening ends when the addon is turned off, but `remembered` lives on outside and serves
    // again when it is turned on.
    redux.addEventListener("statechanged", follow);
    return () => redux.removeEventListener("statechanged", follow);
  });
}

export const resources: AddonResources = { "userscript.js": userscript };
