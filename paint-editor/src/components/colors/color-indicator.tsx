import { useCallback, useEffect, useLayoutEffect } from "react";
import { type MessageDescriptor, useIntl } from "react-intl";
import {
  type PaintedPart,
  selectedColoredItems,
  setColorOnSelection,
  setGradientTypeOnSelection,
  setStrokeWidthOnSelection,
  showStrokesOnSelection,
  swapColorsOnSelection,
} from "../../colors/color-selection.ts";
import type { ColorStyle } from "../../colors/color-style-reducer.ts";
import { type ColorValue, MIXED } from "../../colors/color-value.ts";
import { normalizeHexColor } from "../../colors/convert.ts";
import { pickSecondColor } from "../../colors/gradient.ts";
import type { PaintSession } from "../../session/session.ts";
import { useSession } from "../../session/session.ts";
import { closeModal, type Modal, openModal } from "../../store/appearance.ts";
import { changeColorIndex, changeStrokeWidth, deactivateEyeDropper } from "../../store/colors.ts";
import { GradientToolsModes, type GradientType, isBitmap, type Mode } from "../../store/enums.ts";
import type { PaintStore } from "../../store/paint-store.ts";
import { usePaint } from "../../store/use-paint.ts";
import { InputGroup } from "../widgets/input-group.tsx";
import { Label } from "../widgets/label.tsx";
import { PaintPopover } from "../widgets/paint-popover.tsx";
import { ColorButton } from "./color-button.tsx";
import { ColorPicker } from "./color-picker.tsx";

type Action = Parameters<PaintStore["dispatch"]>[0];

/** What tells the control of the fill from that of the outline. */
export interface ColorChannel {
  label: MessageDescriptor;
  /** Also the name of the style in the store. */
  modal: Modal;
  isStroke: boolean;
  /** Tools that have no use for this colour. */
  disabledModes: readonly Mode[];
  /** Store the first colour of the style and the second one. */
  changeColor: readonly ((color: ColorValue) => Action)[];
  changeGradientType(type: GradientType): Action;
}

/** What the control does: each change reaches the selected items and the store at once. */
function colorChanges(session: PaintSession, channel: ColorChannel) {
  const { isStroke, modal, changeColor, changeGradientType } = channel;
  const read = () => {
    const { color, fillBitmapShapes, fillMode, format, mode, textEditTarget } = session.state;
    const style: ColorStyle = color[modal];
    const isSolid = style.gradientType === "SOLID";
    // Bitmap shapes without a filling have their colour in the outline; texts have none.
    const isOutline = isBitmap(format) && !fillBitmapShapes && mode !== "BIT_TEXT";
    const part: PaintedPart = isStroke || isOutline ? "strokeColor" : "fillColor";
    return { ...style, isSolid, part, textEditTarget, index: isSolid ? 0 : fillMode.colorIndex };
  };
  const note = (hasChanged: boolean) => {
    if (hasChanged) session.continueEdit();
    return hasChanged;
  };

  /** An outline is there as long as it has a colour. */
  const switchStroke = (color: ColorValue) => {
    const { primary, secondary, isSolid, index, textEditTarget } = read();
    const other = isSolid ? null : index === 1 ? primary : secondary;
    // Items that differed leave their colours to the control, but no width.
    const hasWidth = session.state.color.strokeWidth !== null || selectedColoredItems().length > 0;
    const wasThere = hasWidth && (primary !== null || (!isSolid && secondary !== null));
    const isThere = color !== null || other !== null;
    if (wasThere === isThere) {
      // Some of several items can still be without one.
      if (isThere && note(showStrokesOnSelection(textEditTarget))) session.setSelectedItems();
      return;
    }
    const width = isThere ? 1 : 0;
    note(setStrokeWidthOnSelection(width, textEditTarget));
    // A gradient comes back with its outline, and only the drawing has kept both of its colours.
    if (isThere && selectedColoredItems().length > 0) session.setSelectedItems();
    session.dispatch(changeStrokeWidth(width));
  };

  return {
    handleChangeColor(color: ColorValue) {
      if (isStroke) switchStroke(color);
      const { index, isSolid, part, textEditTarget } = read();
      note(setColorOnSelection(color, index, isSolid, part, textEditTarget));
      session.dispatch(changeColor[index]!(color));
    },

    handleChangeGradientType(type: GradientType) {
      const { primary, isSolid, part, textEditTarget } = read();
      const hasChanged = note(setGradientTypeOnSelection(type, part, textEditTarget));
      const hasSelection = selectedColoredItems().length > 0;
      if (hasSelection && hasChanged) session.setSelectedItems();
      if (isSolid && type !== "SOLID") {
        if (!hasSelection) {
          // Items that differed have left no colour to begin with.
          const first = primary === MIXED ? null : primary;
          const second = pickSecondColor(first);
          if (isStroke) switchStroke(second);
          if (first !== primary) session.dispatch(changeColor[0]!(first));
          session.dispatch(changeColor[1]!(second));
        }
        session.dispatch(changeColorIndex(1));
      }
      session.dispatch(changeGradientType(type));
    },

    handleSwap() {
      const { primary, secondary, part, textEditTarget } = read();
      if (selectedColoredItems().length > 0) {
        note(swapColorsOnSelection(part, textEditTarget));
        session.setSelectedItems();
        return;
      }
      const known = (color: ColorValue) => (color === null || color === MIXED ? color : normalizeHexColor(color));
      session.dispatch(changeColor[1]!(known(primary)));
      session.dispatch(changeColor[0]!(known(secondary)));
    },
  };
}

interface Props {
  channel: ColorChannel;
  className?: string;
}

/** The control of one colour style: a button that shows it, and the picker that opens from it. */
export function ColorIndicator({ channel, className }: Props) {
  const { label, isStroke, modal, disabledModes } = channel;
  const session = useSession();
  const text = useIntl().formatMessage(label);
  const mode = usePaint((paint) => paint.mode);
  const isOpen = usePaint((paint) => paint.modals[modal]);
  const colorIndex = usePaint((paint) => paint.fillMode.colorIndex);
  const { primary, secondary, gradientType } = usePaint((paint) => paint.color[modal]);
  const isDisabled = disabledModes.includes(mode);
  const changes = colorChanges(session, channel);

  // However often the colour changes while the picker is open, that is one undo step.
  useLayoutEffect(() => (isOpen ? session.finishEdit : undefined), [isOpen, session]);

  const close = useCallback(() => {
    session.dispatch(closeModal(modal));
    // The next picker begins with the first colour.
    session.dispatch(changeColorIndex(0));
  }, [modal, session]);
  const handleClose = (event?: Event) => {
    const { active, previousTool } = session.state.color.eyeDropper;
    if (!active) return close();
    // A press may pick a colour. The key gives up picking, and only the next one closes.
    if (!(event instanceof KeyboardEvent && event.key === "Escape")) return;
    previousTool?.activate();
    session.dispatch(deactivateEyeDropper());
  };
  const handleOpen = () => {
    // The other picker stays open while a colour is picked, and gives way without having been closed.
    session.dispatch(changeColorIndex(0));
    session.dispatch(openModal(modal));
  };
  // A key can choose a tool that has no use for this colour.
  useEffect(() => {
    if (isOpen && isDisabled) handleClose();
  });
  // The store outlives the control, which should not come back with an open picker.
  useEffect(() => close, [close]);

  const picker = (
    <ColorPicker
      channel={isStroke ? "stroke" : "fill"}
      color={primary}
      color2={secondary}
      colorIndex={gradientType === "SOLID" ? 0 : colorIndex}
      gradientType={gradientType}
      onChangeColor={changes.handleChangeColor}
      onChangeGradientType={changes.handleChangeGradientType}
      onSwap={changes.handleSwap}
      shouldShowGradientTools={Object.hasOwn(GradientToolsModes, mode)}
    />
  );
  return (
    <InputGroup className={className} disabled={isDisabled}>
      <PaintPopover body={picker} isOpen={isOpen} onOuterAction={handleClose}>
        <Label text={text}>
          <ColorButton
            color={primary}
            color2={secondary}
            disabled={isDisabled}
            gradientType={gradientType}
            isOpen={isOpen}
            onClick={() => (isOpen ? handleClose() : handleOpen())}
            outline={isStroke}
          />
        </Label>
      </PaintPopover>
    </InputGroup>
  );
}
