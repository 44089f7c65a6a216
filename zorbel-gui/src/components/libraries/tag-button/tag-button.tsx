/*
 * Draws one library tag as a toggle button. The parent owns the active state, and a click only
 * hands `tag` back to it.
 */
import { useIntl } from "react-intl";
import { Button } from "#widgets/buttons/button.tsx";
import { classNames } from "#widgets/class-names.ts";
import type { LibraryTag } from "../../../lib/libraries/library-tags.ts";
import styles from "./tag-button.module.css";

interface Props extends LibraryTag {
  active: boolean;
  onClick: (tag: string) => void;
}

/**
 * A plain string label is shown as it stands, while a message descriptor is translated first.
 */
export function TagButton({ active, intlLabel, tag, onClick }: Props) {
  const intl = useIntl();
  return (
    <Button
      aria-pressed={active}
      className={classNames(styles.tagButton, active && styles.active)}
      onClick={() => onClick(tag)}
    >
      {typeof intlLabel === "string" ? intlLabel : intl.formatMessage(intlLabel)}
    </Button>
  );
}
