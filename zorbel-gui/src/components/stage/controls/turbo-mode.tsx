import { FormattedMessage } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { turboIcon } from "./icons.ts";
import styles from "./turbo-mode.module.css";

export function TurboModeIndicator({ isSmall = false }: { isSmall?: boolean }) {
  return (
    <div className={classNames(styles.turboContainer, isSmall && styles.isSmall)}>
      <img alt="" className={styles.turboIcon} draggable={false} src={turboIcon} />
      {!isSmall && (
        <div className={styles.turboLabel}>
          <FormattedMessage
            defaultMessage="Turbo Mode"
            description="Shown beside the stop button while the project runs as fast as it can"
            id="gui.turboMode.active"
          />
        </div>
      )}
    </div>
  );
}
