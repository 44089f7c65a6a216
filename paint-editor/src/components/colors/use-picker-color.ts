import { useReducer, useRef } from "react";
import { type ColorValue, MIXED } from "../../colors/color-value.ts";
import {
  alphaToHex,
  colorToPickerHsv,
  normalizeHexColor,
  type PickerColor,
  pickerHsvToHex,
} from "../../colors/convert.ts";

function readColor(color: ColorValue): PickerColor {
  if (color === null || color === MIXED) return [50, 100, 100, color === null ? 0 : 1];
  return colorToPickerHsv(color);
}

function writeColor([hue, saturation, brightness, alpha]: PickerColor): ColorValue {
  if (alpha === 0) return null;
  return pickerHsvToHex(hue, saturation, brightness) + (alpha < 1 ? alphaToHex(alpha) : "");
}

const isSame = (one: ColorValue, other: ColorValue): boolean =>
  one === other || (!!one && !!other && normalizeHexColor(one) === normalizeHexColor(other));

/**
 * The colour that the sliders show, which knows more than the colour that they make: grey has no hue, yet the slider
 * stays. A colour that comes from elsewhere moves the sliders; `edited` says which of two colours this is.
 */
export function usePickerColor(color: ColorValue, edited: number, onChangeColor: (color: ColorValue) => void) {
  const shown = useRef<{ color: ColorValue; edited: number; channels: PickerColor } | null>(null);
  const [, draw] = useReducer((count: number) => count + 1, 0);
  if (!shown.current || shown.current.edited !== edited || !isSame(shown.current.color, color)) {
    shown.current = { color, edited, channels: readColor(color) };
  }
  const changeChannels = (channels: PickerColor): void => {
    const made = writeColor(channels);
    shown.current = { color: made, edited, channels };
    draw();
    onChangeColor(made);
  };
  return [shown.current.channels, changeChannels] as const;
}
