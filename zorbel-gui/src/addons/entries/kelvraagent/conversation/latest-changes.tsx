/*
 * Draws the card below the conversation that sums up the last reply: the changed files or, without
 * them, a general heading, then the deeds as a list. It holds no state, and the list of messages
 * decides what it gets and whether there is a way back.
 */
import revertIcon from "lucide-static/icons/undo-2.svg?raw";
import { Icon } from "../icon.tsx";
import { msg } from "../texts.ts";
import { ChangedFiles } from "../tool-cards/changed-files.tsx";
import type { ChangeSummary, Deed } from "../tool-cards/changes.ts";
import { toolActionLabel } from "../tool-cards/labels.ts";
import styles from "./latest-changes.module.css";

interface Props {
  changes: ChangeSummary | null;
  /**
   * Tool and subject together are the key of a list item, so the same pair must not come twice.
   */
  deeds: readonly Deed[];
  /**
   * Left out when there is nothing to go back to; the button is then missing and not merely
   * disabled.
   */
  onTakeBack?: () => void;
}

/** What the last reply has changed, and the way back. */
export function LatestChanges({ changes, deeds, onTakeBack }: Props) {
  return (
    <section className={styles.card}>
      {changes && <ChangedFiles changes={changes} showsOperations />}
      {!changes && <strong>{msg("messages.project-changed")}</strong>}
      {deeds.length > 0 && (
        <ul className={styles.deeds}>
          {deeds.map(({ subject, tool }) => (
            <li key={`${tool} ${subject}`}>
              {toolActionLabel(tool)} <bdi>{subject}</bdi>
            </li>
          ))}
        </ul>
      )}
      {onTakeBack && (
        <button className={styles.takeBack} title={msg("messages.take-back-tip")} type="button" onClick={onTakeBack}>
          <Icon drawing={revertIcon} />
          {msg("messages.take-back")}
        </button>
      )}
    </section>
  );
}
