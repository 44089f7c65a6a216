/*
 * Lays out one row of the settings: the setting itself, a button that toggles its help, and
 * optional extra content. Whether the help is open is local state, changed by the button and by
 * the setting turning active. The caller owns the setting's value and reports it through active.
 */
import helpSvg from "lucide-static/icons/circle-question-mark.svg?raw";
import { type ReactNode, useState } from "react";
import { defineMessages, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { colouredIcon } from "#widgets/icons/index.ts";
import { LearnMoreSuffix } from "./learn-more.tsx";
import styles from "./settings-modal.module.css";

// The theme turns it white on dark surfaces.
const helpIcon = colouredIcon(helpSvg, "#000000");

const messages = defineMessages({
  help: { id: "pq.settingsModal.help", defaultMessage: "Click for help", description: "Tooltip of a help button" },
});

interface Props {
  /** The setting differs from what projects usually have. */
  active: boolean;
  help: ReactNode;
  primary: ReactNode;
  /**
   * Shown whether or not the help is open, so it suits controls and warnings that must stay in
   * view.
   */
  secondary?: ReactNode;
  /**
   * Without it the help ends with no link to the documentation.
   */
  slug?: string;
}

/** A setting whose help opens on request, and by itself when the setting becomes active. */
export function SettingWithHelp({ active, help, primary, secondary, slug }: Props) {
  const [helpVisible, setHelpVisible] = useState(false);
  // Starts equal to active, so a setting that is already active when the row appears keeps its
  // help closed.
  const [wasActive, setWasActive] = useState(active);
  // Compares with the previous render and sets state while rendering, which React handles by
  // rendering again before anything is painted. Storing the new value first is what ends the
  // repetition. Going from false to true opens the help; going back leaves it as it is.
  if (active !== wasActive) {
    setWasActive(active);
    if (active) setHelpVisible(true);
  }
  const label = useIntl().formatMessage(messages.help);
  return (
    <div className={classNames(styles.setting, active && styles.active)}>
      <div className={styles.label}>
        {primary}
        <button
          aria-expanded={helpVisible}
          className={styles.helpIcon}
          title={label}
          type="button"
          onClick={() => setHelpVisible(!helpVisible)}
        >
          <img alt={label} draggable={false} src={helpIcon} />
        </button>
      </div>
      {helpVisible && (
        <div className={styles.detail}>
          {help}
          {slug && <LearnMoreSuffix slug={slug} />}
        </div>
      )}
      {secondary}
    </div>
  );
}
