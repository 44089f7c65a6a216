import { whiteIcon } from "#widgets/icons/index.ts";
import caretSvg from "./caret.svg?raw";
import styles from "./menu-bar.module.css";

export const caretIcon = whiteIcon(caretSvg);

interface Props {
  hasCaret?: boolean;
  icon: string;
  label: string;
  /** Replaces the class that hides the label in narrow windows. */
  labelClassName?: string;
}

/** What an item of the bar shows. Its parts must be direct children of the item, where add-ons look for them. */
export function MenuBarTitle({ hasCaret, icon, label, labelClassName = styles.collapsibleLabel }: Props) {
  return (
    <>
      <img alt="" aria-hidden draggable={false} height={20} src={icon} title={label} width={20} />
      <span className={labelClassName}>{label}</span>
      {hasCaret && <img alt="" draggable={false} height={5} src={caretIcon} width={8} />}
    </>
  );
}
