/*
 * Draws the button that leads from the editor to the project page. Where it leads is up to the
 * parent, which passes the handler and may add a class of its own for placing the button.
 */
import iconSvg from "lucide-static/icons/users.svg?raw";
import { FormattedMessage } from "react-intl";
import { Button } from "#widgets/buttons/button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { whiteIcon } from "#widgets/icons/index.ts";
import styles from "./community-button.module.css";

const icon = whiteIcon(iconSvg);

/**
 * Without `onClick` the button is still drawn, but this component gives it nothing to do.
 */
export function CommunityButton({ className, onClick }: { className?: string; onClick?: () => void }) {
  return (
    <Button
      className={classNames(className, styles.communityButton)}
      iconClassName={styles.communityButtonIcon}
      iconHeight={20}
      iconSrc={icon}
      iconWidth={20}
      onClick={onClick}
    >
      <FormattedMessage
        defaultMessage="See Project Page"
        description="Leaves the editor"
        id="gui.menuBar.seeProjectPage"
      />
    </Button>
  );
}
