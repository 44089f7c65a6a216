/*
 * Draws the button of one colour style: a swatch with the colour or gradient, an icon over it
 * where no plain colour can tell the state, and an arrow. Whether the picker is open is decided by
 * the parent.
 */
import { classNames } from "#widgets/class-names.ts";
import { type ColorValue, MIXED } from "../../colors/color-value.ts";
import { mixedIcon, noColorIcon } from "../../icons/color-icons.ts";
import type { GradientType } from "../../store/enums.ts";
import { colorButtonBackground } from "./backgrounds.ts";
import styles from "./color-button.module.css";

interface Props {
  color: ColorValue;
  color2: ColorValue;
  gradientType: GradientType;
  disabled?: boolean;
  isOpen: boolean;
  outline: boolean;
  onClick(): void;
}

/** Shows a colour style, and opens its picker. */
export function ColorButton({ color, color2, gradientType, disabled, isOpen, outline, onClick }: Props) {
  const isSolid = gradientType === "SOLID";
  const isMixed = color === MIXED || (!isSolid && color2 === MIXED);
  // No colour is tested before mixed. In a gradient both colours must be null for that icon: null
  // with a mixed second colour gets the mixed icon, and null with red gets none.
  const icon = color === null && (isSolid || color2 === null) ? noColorIcon : isMixed ? mixedIcon : null;
  return (
    <button aria-expanded={isOpen} className={styles.colorButton} disabled={disabled} onClick={onClick} type="button">
      <span
        className={classNames(styles.colorButtonSwatch, outline && color !== MIXED && styles.outlineSwatch)}
        style={{ background: colorButtonBackground(color, color2, gradientType) }}
      >
        {icon && <img alt="" className={styles.swatchIcon} draggable={false} src={icon} />}
      </span>
      <span aria-hidden className={styles.colorButtonArrow}>
        ▾
      </span>
    </button>
  );
}
