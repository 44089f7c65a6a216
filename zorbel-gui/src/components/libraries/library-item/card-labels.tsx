import styles from "./library-item.module.css";
import type { CardProps } from "./library-item.tsx";

/** The colours by which the sources of extensions are told apart. */
const toneColours: Record<string, string | undefined> = {
  Zorbel: "rgba(76, 151, 255, 0.9)",
  Kelvra: "#00BAAD",
  Pq: "rgba(255, 74, 74, 0.9)",
  Astra: "rgba(96, 191, 255, 0.92)",
  Pm: "rgba(0, 176, 111, 0.9)",
  Holver: "rgba(79, 70, 229, 0.9)",
  Quillon: "rgba(0, 153, 204, 0.92)",
  Custom: "rgba(126, 87, 194, 0.9)",
  Special: "rgba(255, 171, 26, 0.95)",
  Other: "rgba(87, 96, 111, 0.92)",
};

/** Where the item comes from, over its picture. */
export function SourceLabel({ sourceLabel, sourceTone = "" }: Pick<CardProps, "sourceLabel" | "sourceTone">) {
  if (!sourceLabel) return null;
  return (
    <span className={styles.sourceLabel} style={{ backgroundColor: toneColours[sourceTone] }}>
      {sourceLabel}
    </span>
  );
}

/** What else there is to know about the item, and what a click on it does. */
export function CardHints({ actionLabel, badges }: Pick<CardProps, "actionLabel" | "badges">) {
  return (
    <>
      {badges && badges.length > 0 && (
        <div className={styles.badges}>
          {badges.map(({ key, label }) => (
            <span className={styles.badge} key={key}>
              {label}
            </span>
          ))}
        </div>
      )}
      {actionLabel && <div className={styles.actionLabel}>{actionLabel}</div>}
    </>
  );
}
