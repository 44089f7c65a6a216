import type { ComponentProps } from "react";
import { Popover } from "#widgets/floating/popover.tsx";
import styles from "../colors/color-picker.module.css";

interface Props extends Omit<ComponentProps<typeof Popover>, "className" | "preferPlace"> {
  onOuterAction(event: Event): void;
}

/** A popover of the paint editor, below its anchor. */
export function PaintPopover({ onOuterAction, ...props }: Props) {
  const handleOuterAction = (event: Event) => {
    // Escape would also take the selection away.
    if (event.type === "keydown") event.stopPropagation();
    onOuterAction(event);
  };
  return <Popover {...props} className={styles.popover} onOuterAction={handleOuterAction} />;
}
