/*
 * Shows the outline width held in the paint state as a number field from 0 to 100, and writes a
 * submitted number both to the selected items and to the store. When the width leaves zero, the
 * outline needs a colour again: the handler reads the selection's styles and puts their colours
 * back into the store, or gives items and store black. The image is updated at most once per
 * submit, after the store has the new width.
 */
import { useIntl } from "react-intl";
import { setColorOnSelection, setStrokeWidthOnSelection } from "../../colors/color-selection.ts";
import { type ColorValue, MIXED } from "../../colors/color-value.ts";
import { normalizeHexColor } from "../../colors/convert.ts";
import { readSelectionStyles } from "../../colors/read-selection-styles.ts";
import { selectedLeafItems } from "../../items/selection.ts";
import type { PaintSession } from "../../session/session.ts";
import { useSession } from "../../session/session.ts";
import {
  changeStrokeColor,
  changeStrokeColor2,
  changeStrokeGradientType,
  changeStrokeWidth,
} from "../../store/colors.ts";
import type { Mode } from "../../store/enums.ts";
import { usePaint } from "../../store/use-paint.ts";
import { thickness } from "../mode-tools/number-options.tsx";
import { InputGroup } from "../widgets/input-group.tsx";
import { LivePaintInput } from "../widgets/live-paint-input.tsx";

const BLACK = "#000";

/**
 * Null and the mixed marker pass through and undefined becomes null, since none of them is a
 * colour that could be normalized.
 */
const asHex = (color: ColorValue | undefined): ColorValue =>
  !color || color === MIXED ? (color ?? null) : normalizeHexColor(color);

/** An outline that comes back has the colour of the selected items, or black where they have none. */
function restoreStrokeColor({ state, dispatch }: PaintSession): boolean {
  // A second colour counts only with a gradient: no first colour and "#f00" as second gives black
  // under "SOLID", but keeps both as they are under another type.
  const { strokeColor, strokeColor2, strokeGradientType = "SOLID" } = readSelectionStyles(selectedLeafItems(), false);
  if (!strokeColor && (!strokeColor2 || strokeGradientType === "SOLID")) {
    dispatch(changeStrokeGradientType("SOLID"));
    dispatch(changeStrokeColor(BLACK));
    return setColorOnSelection(BLACK, 0, true, "strokeColor", state.textEditTarget);
  }
  // Also when the items differ: a width of 0 has left the control without a colour.
  dispatch(changeStrokeGradientType(strokeGradientType));
  dispatch(changeStrokeColor(asHex(strokeColor)));
  dispatch(changeStrokeColor2(asHex(strokeColor2)));
  // This branch touches the store alone, so it reports no change to the drawing.
  return false;
}

function handleChangeStrokeWidth(session: PaintSession, width: number): void {
  const { color, textEditTarget } = session.state;
  let hasChanged = setStrokeWidthOnSelection(width, textEditTarget);
  // The call stands before the || so that a change already reported cannot skip it. Going from 0
  // to 5 restores a colour, going from 5 to 8 does not.
  if (!color.strokeWidth && width > 0) hasChanged = restoreStrokeColor(session) || hasChanged;
  session.dispatch(changeStrokeWidth(width));
  if (hasChanged) session.onUpdateImage();
}

const disabledModes: readonly Mode[] = ["BRUSH", "TEXT", "FILL"];

/** The width of outlines. */
export function StrokeWidthIndicator() {
  const session = useSession();
  const isDisabled = usePaint((paint) => disabledModes.includes(paint.mode));
  const width = usePaint((paint) => paint.color.strokeWidth);
  return (
    <InputGroup disabled={isDisabled}>
      <LivePaintInput
        aria-label={useIntl().formatMessage(thickness.label)}
        disabled={isDisabled}
        max={100}
        min={0}
        onSubmit={(changed) => handleChangeStrokeWidth(session, changed)}
        value={width || 0}
      />
    </InputGroup>
  );
}
