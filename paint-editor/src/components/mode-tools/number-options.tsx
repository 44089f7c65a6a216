/*
 * Defines the numbers that tools can be set to, and the fields that edit them. An option bundles a
 * label and a range with two functions: one picks the value out of the paint state, the other
 * makes the action that stores a new one. A field subscribes through the first and dispatches the
 * result of the second, so it needs to know nothing of the tool it serves. Two wrappers place that
 * field beside a tool icon or under a text label.
 */
import { defineMessages, type MessageDescriptor, useIntl } from "react-intl";
import { toolIcons } from "../../icons/tool-icons.ts";
import { useSession } from "../../session/session.ts";
import type { Mode } from "../../store/enums.ts";
import type { PaintStore } from "../../store/paint-store.ts";
import type { PaintState } from "../../store/reducer.ts";
import {
  changeBitBrushSize,
  changeBitEraserSize,
  changeBrushSize,
  changeEraserSize,
  changeG2CornerRadius,
  changeG2Smoothing,
  changeRoundedRectRadius,
} from "../../store/sizes.ts";
import { usePaint } from "../../store/use-paint.ts";
import { InputGroup } from "../widgets/input-group.tsx";
import { Label } from "../widgets/label.tsx";
import { LivePaintInput } from "../widgets/live-paint-input.tsx";
import styles from "./mode-tools.module.css";

const messages = defineMessages({
  brushSize: { id: "paint.modeTools.brushSize", defaultMessage: "Size", description: "How thick the brush is" },
  eraserSize: {
    id: "paint.modeTools.eraserSize",
    defaultMessage: "Eraser size",
    description: "How thick the eraser is",
  },
  thickness: { id: "paint.modeTools.thickness", defaultMessage: "Thickness", description: "How thick lines are" },
  cornerRadius: {
    id: "paint.modeTools.cornerRadius",
    defaultMessage: "Corner Radius",
    description: "How round the corners of rectangles are",
  },
  smoothing: {
    id: "paint.modeTools.g2Smoothing",
    defaultMessage: "G2 Smoothing",
    description: "How smoothly the corners of rectangles run into the sides",
  },
});

/**
 * The read and change functions must concern the same value, or a field would show one number and
 * store another.
 */
interface NumberOption {
  label: MessageDescriptor;
  min: number;
  max: number;
  step?: number;
  /**
   * Handed to the store hook as its selector, so it should stay a plain lookup without side
   * effects.
   */
  read(paint: PaintState): number;
  /**
   * Only makes the action. The field does the dispatching, so the options need no session.
   */
  change(value: number): Parameters<PaintStore["dispatch"]>[0];
}

/** One size serves the bitmap brush, the line and the outlines of shapes. */
const bitmapSize = { min: 1, max: 100, read: (paint: PaintState) => paint.bitBrushSize, change: changeBitBrushSize };
/**
 * The outline width control for vector drawings borrows the label alone; it has its own range,
 * from 0, and its own place in the state.
 */
export const thickness: NumberOption = { ...bitmapSize, label: messages.thickness };
export const cornerRadius: NumberOption = {
  label: messages.cornerRadius,
  min: 0,
  max: 100,
  read: (paint) => paint.roundedRectMode.cornerRadius,
  change: changeRoundedRectRadius,
};
/**
 * Label and range come from the plain rounded rectangle, but the radius is a separate value:
 * setting it to 20 here leaves the other tool's radius as it was.
 */
export const g2CornerRadius: NumberOption = {
  ...cornerRadius,
  read: (paint) => paint.g2CurvatureMode.cornerRadius,
  change: changeG2CornerRadius,
};
/**
 * A fraction, not a percentage, hence the small step: with a step of 1 the range would offer
 * nothing between its two ends.
 */
export const g2Smoothing: NumberOption = {
  label: messages.smoothing,
  min: 0,
  max: 1,
  step: 0.01,
  read: (paint) => paint.g2CurvatureMode.smoothing,
  change: changeG2Smoothing,
};

/** The sizes that stand beside the icon of their tool. */
export const toolSizes: { readonly [Tool in Mode]?: NumberOption } = {
  BRUSH: {
    label: messages.brushSize,
    min: 1,
    max: 100,
    read: (paint) => paint.brushMode.brushSize,
    change: changeBrushSize,
  },
  ERASER: {
    label: messages.eraserSize,
    min: 1,
    max: 100,
    read: (paint) => paint.eraserMode.brushSize,
    change: changeEraserSize,
  },
  BIT_BRUSH: { ...bitmapSize, label: messages.brushSize },
  BIT_LINE: thickness,
  BIT_ERASER: {
    label: messages.eraserSize,
    min: 1,
    max: 100,
    // Kept apart from the shared bitmap size, so a large eraser does not thicken the brush or the
    // lines.
    read: (paint) => paint.bitEraserSize,
    change: changeBitEraserSize,
  },
};

/**
 * Holds no value itself: a submitted number goes through the store and comes back by the
 * subscription, which also brings in changes made elsewhere.
 */
function NumberField({ option }: { option: NumberOption }) {
  const { label, min, max, step, read, change } = option;
  const { dispatch } = useSession();
  const name = useIntl().formatMessage(label);
  return (
    <LivePaintInput
      aria-label={name}
      max={max}
      min={min}
      onSubmit={(value) => dispatch(change(value))}
      step={step}
      value={usePaint(read)}
    />
  );
}

/**
 * The icon stands in for a visible caption, so it carries the label as alternative text and as
 * tooltip.
 */
export function ToolSize({ mode, option }: { mode: Mode; option: NumberOption }) {
  const label = useIntl().formatMessage(option.label);
  return (
    <>
      <img alt={label} className={styles.modeToolsIcon} draggable={false} src={toolIcons[mode]} title={label} />
      <NumberField option={option} />
    </>
  );
}

/**
 * For options that no tool icon could explain: the label is written out beside the field.
 */
export function LabeledNumber({ option }: { option: NumberOption }) {
  return (
    <InputGroup>
      <Label text={useIntl().formatMessage(option.label)}>
        <NumberField option={option} />
      </Label>
    </InputGroup>
  );
}
