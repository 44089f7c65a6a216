/*
 * Draws the "See inside" button. It keeps no state and decides nothing: the click goes to the
 * caller, which in the bar leaves the player for the editor.
 */
import iconSvg from "lucide-static/icons/code-xml.svg?raw";
import { FormattedMessage } from "react-intl";
import { Button } from "#widgets/buttons/button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { whiteIcon } from "#widgets/icons/index.ts";
import styles from "./see-inside-button.module.css";

/**
 * Made once at load and shared by every render.
 */
const icon = whiteIcon(iconSvg);

export function SeeInsideButton({ className, onClick }: { className?: string; onClick?: () => void }) {
  return (
    <Button
      className={classNames(className, styles.seeInsideButton)}
      iconClassName={styles.seeInsideButtonIcon}
      iconHeight={20}
      iconSrc={icon}
      iconWidth={20}
      onClick={onClick}
    >
      <FormattedMessage defaultMessage="See inside" description="Opens the editor" id="pq.menuBar.seeInside" />
    </Button>
  );
}
