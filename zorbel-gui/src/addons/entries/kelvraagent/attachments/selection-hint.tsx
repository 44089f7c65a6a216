import type { ClientBox } from "#block-kit/workspace/blocks-within.ts";
import { msg } from "../texts.ts";
import type { WindowRect } from "../window/window-rect.ts";
import styles from "./selection-hint.module.css";

/** From the top of the agent's window to below its title bar, and the room that the hint takes, in pixels. */
const BELOW_TITLE = 40;
const HEIGHT = 40;

interface Props {
  /** The code area, while the user selects blocks in it. */
  area: ClientBox | null;
  /** The agent's window. */
  rect: WindowRect;
  /** Whether that has stepped back, so that its own button cannot be reached. */
  isAlone: boolean;
  direction: "ltr" | "rtl";
  onCancel: () => void;
}

/** Says how to select blocks: at the top of the agent's window, or above the code area when that is in the way. */
export function SelectionHint({ area, direction, isAlone, onCancel, rect }: Props) {
  if (!area) return null;
  const place = isAlone
    ? { left: (area.left + area.right) / 2, top: Math.max(4, area.top - HEIGHT) }
    : { left: rect.translateX + rect.width / 2, top: rect.translateY + BELOW_TITLE };
  return (
    <div className={styles.selectionHint} dir={direction} style={place}>
      {msg("blocks.hint")}
      {isAlone && (
        <button className={styles.cancel} type="button" onClick={onCancel}>
          {msg("composer.cancel-selection")}
        </button>
      )}
    </div>
  );
}
