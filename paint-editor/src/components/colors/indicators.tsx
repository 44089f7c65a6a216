/*
 * Sets up the fill and outline controls by handing ColorIndicator one of two fixed descriptions
 * with the label, the store actions and the modes that have no use for the colour. Both are made
 * once at module level, so their identity stays the same between renders.
 */
import { defineMessages } from "react-intl";
import {
  changeFillColor,
  changeFillColor2,
  changeFillGradientType,
  changeStrokeColor,
  changeStrokeColor2,
  changeStrokeGradientType,
} from "../../store/colors.ts";
import { type ColorChannel, ColorIndicator } from "./color-indicator.tsx";

const messages = defineMessages({
  fill: { id: "paint.paintEditor.fill", defaultMessage: "Fill", description: "Label of the colour that shapes have" },
  stroke: {
    id: "paint.paintEditor.stroke",
    defaultMessage: "Outline",
    description: "Label of the colour that the outlines of shapes have",
  },
});

/**
 * In changeColor the action for the first colour comes before that for the second.
 */
const fill: ColorChannel = {
  label: messages.fill,
  modal: "fillColor",
  isStroke: false,
  disabledModes: ["LINE"],
  changeColor: [changeFillColor, changeFillColor2],
  changeGradientType: changeFillGradientType,
};

/**
 * Brush, text and fill modes disable the outline, whereas fill above is disabled for lines.
 */
const stroke: ColorChannel = {
  label: messages.stroke,
  modal: "strokeColor",
  isStroke: true,
  disabledModes: ["BRUSH", "TEXT", "FILL"],
  changeColor: [changeStrokeColor, changeStrokeColor2],
  changeGradientType: changeStrokeGradientType,
};

export const FillColorIndicator = ({ className }: { className?: string }) => (
  <ColorIndicator channel={fill} className={className} />
);
export const StrokeColorIndicator = () => <ColorIndicator channel={stroke} />;
