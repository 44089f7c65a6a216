import { type ColorValue, MIXED } from "../../colors/color-value.ts";
import { alphaToHex, type PickerColor, pickerHsvToHex } from "../../colors/convert.ts";
import { checkerboard } from "../../icons/color-icons.ts";
import type { GradientType } from "../../store/enums.ts";
import { HANDLE_WIDTH, TRACK_WIDTH } from "./slider.tsx";

/** What the button of a colour style shows. */
export function colorButtonBackground(color: ColorValue, color2: ColorValue, gradientType: GradientType): string {
  const isGradient = gradientType !== "SOLID";
  if (color === MIXED || (isGradient && color2 === MIXED)) return "white";
  const colors = `${color ?? "white"}, ${color2 ?? "white"}`;
  switch (gradientType) {
    case "HORIZONTAL":
      return `linear-gradient(to right, ${colors})`;
    case "VERTICAL":
      return `linear-gradient(${colors})`;
    case "RADIAL":
      return `radial-gradient(${colors})`;
    default:
      return color ?? "white";
  }
}

/** The sliders of the picker, in their order. */
export const pickerChannels = ["hue", "saturation", "brightness", "alpha"] as const;
export type PickerChannel = (typeof pickerChannels)[number];

const STEPS = [0, 10, 20, 30, 40, 50, 60, 70, 80, 90, 100];

/** What a channel makes of a colour along its slider. The ends reach as far as the middle of the handle does not. */
export function channelBackground(channel: PickerChannel, color: PickerColor): string {
  const changed = pickerChannels.indexOf(channel);
  const stops = STEPS.map((value) => {
    const [hue, saturation, brightness] = color.map((own, i) => (i === changed ? value : own)) as PickerColor;
    return pickerHsvToHex(hue, saturation, brightness) + (channel === "alpha" ? alphaToHex(value / 100) : "");
  });
  stops[0] += ` ${HANDLE_WIDTH / 2}px`;
  stops[STEPS.length - 1] += ` ${TRACK_WIDTH - HANDLE_WIDTH / 2}px`;
  const gradient = `linear-gradient(to right, ${stops.join(", ")})`;
  return channel === "alpha" ? `${gradient}, url("${checkerboard}")` : gradient;
}
