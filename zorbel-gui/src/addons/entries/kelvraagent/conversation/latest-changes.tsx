import revertIcon from "lucide-static/icons/undo-2.svg?raw";
import { Icon } from "../icon.tsx";
import { msg } from "../texts.ts";
import { ChangedFiles } from "../tool-cards/changed-files.tsx";
import type { ChangeSummary } from "../tool-cards/changes.ts";
import styles from "./latest-changes.module.css";

interface Props {
  /** Without any, the project was changed in other ways. */
  changes: ChangeSummary | null;
  onTakeBack?: () => void;
}

/** What the last reply has changed, and the way back. */
export function LatestChanges({ changes, onTakeBack }: Props) {
  return (
    <section className={styles.card}>
      {changes ? <ChangedFiles changes={changes} showsOperations /> : <span>{msg("messages.project-changed")}</span>}
      {onTakeBack && (
        <button className={styles.takeBack} title={msg("messages.take-back-tip")} type="button" onClick={onTakeBack}>
          <Icon drawing={revertIcon} />
          {msg("messages.take-back")}
        </button>
      )}
    </section>
  );
}
