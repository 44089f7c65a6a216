import { msg } from "../texts.ts";
import styles from "./empty-conversation.module.css";

/** What the agent can do, before anybody has asked. */
export function EmptyConversation() {
  return (
    <div className={styles.card}>
      <span className={styles.badge}>KelvraAgent</span>
      <h3>{msg("messages.empty-title")}</h3>
      <p>{msg("messages.empty-text")}</p>
    </div>
  );
}
