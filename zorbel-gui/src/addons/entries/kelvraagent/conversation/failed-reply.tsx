import { PROVIDER_ERROR, parseRecord } from "../chat/stream.ts";
import { msg } from "../texts.ts";
import styles from "./failed-reply.module.css";

/** What a provider has answered instead of a reply, without the record around it. */
function wordsOf(answer: string): string {
  const [status, ...rest] = answer.split(" - ");
  const { error } = parseRecord(rest.join(" - ")) ?? {};
  const words = parseRecord(error)?.message ?? error;
  return typeof words === "string" && words ? `${words} (${status})` : answer;
}

/** Says that there is no reply. What helps stands below the conversation; what a provider says of it is for experts. */
export function FailedReply({ text }: { text: string }) {
  const [reason, ...answer] = text.replace(/^Error:\s*/, "").split(PROVIDER_ERROR);
  return (
    <div className={styles.failure}>
      <p dir="auto">{reason!.trim() || msg("messages.no-reply")}</p>
      {answer.length > 0 && (
        <details>
          <summary>{msg("messages.provider-said")}</summary>
          <div className={styles.said} dir="auto">
            {wordsOf(answer.join(PROVIDER_ERROR))}
          </div>
        </details>
      )}
    </div>
  );
}
