import { classNames } from "#widgets/class-names.ts";
import { whiteIcon } from "#widgets/icons/index.ts";
import checkSvg from "./check.svg?raw";
import styles from "./settings-menu.module.css";

const checkIcon = whiteIcon(checkSvg);

/** Marks the entry that is in force. Its place is kept free on all others. */
export function CheckMark({ isSelected }: { isSelected: boolean }) {
  return (
    <img
      alt=""
      className={classNames(styles.check, isSelected && styles.selected)}
      draggable={false}
      height={12}
      src={checkIcon}
      width={15}
    />
  );
}
