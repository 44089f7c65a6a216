import type { ReactNode } from "react";
import type { Failure } from "../chat/types.ts";
import { msg } from "../texts.ts";
import styles from "./notices.module.css";

interface NoticeProps {
  text: string;
  /** What the user can do about it, the best way first. */
  actions: readonly (readonly [text: string, act: () => void])[];
}

export function Notice({ text, actions }: NoticeProps): ReactNode {
  return (
    <div className={styles.notice} role="status">
      <p>{text}</p>
      {actions.map(([label, act]) => (
        <button key={label} type="button" onClick={act}>
          {label}
        </button>
      ))}
    </div>
  );
}

interface FailureProps {
  failure: Failure;
  onOpenSettings: () => void;
  onSendAgain: () => void;
  onNewChat: () => void;
}

/** Below a reply that failed. */
export function FailureNotice({ failure, onNewChat, onOpenSettings, onSendAgain }: FailureProps) {
  // Sent again, it would change another project.
  if (failure === "project") return null;
  if (failure === "unsent") {
    return <Notice text={msg("window.choose-model")} actions={[[msg("window.open-settings"), onOpenSettings]]} />;
  }
  const text = msg(`window.failure-${failure}`);
  // Sent again, it would be as long.
  if (failure === "long") return <Notice text={text} actions={[[msg("window.new-chat"), onNewChat]]} />;
  const sendAgain = [msg("window.send-again"), onSendAgain] as const;
  const openSettings = [msg("window.open-settings"), onOpenSettings] as const;
  const actions = failure === "key" || failure === "model" ? [openSettings, sendAgain] : [sendAgain, openSettings];
  return <Notice text={text} actions={actions} />;
}
