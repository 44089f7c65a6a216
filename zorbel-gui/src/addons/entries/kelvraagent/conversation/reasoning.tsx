/*
 * Renders the model's reasoning as a pill button with foldable text below it. The props choose the
 * label and the first fold state. Two states then work together: one says whether the text is
 * folded, the other whether it is still mounted, so that the closing animation has something to
 * move before the text leaves the page.
 */
import chevronIcon from "lucide-static/icons/chevron-right.svg?raw";
import { memo, useState } from "react";
import { classNames } from "#widgets/class-names.ts";
import { Icon } from "../icon.tsx";
import { PlainText } from "../long-text/plain-text.tsx";
import { formatDecimals, msg } from "../texts.ts";
import styles from "./reasoning.module.css";

interface Props {
  content: string;
  isComplete: boolean;
  isLive: boolean;
  startedAt?: number;
  endedAt?: number;
}

function labelOf({ endedAt, isComplete, isLive, startedAt }: Props): string {
  // After a stop nobody thinks on.
  if (!isComplete && isLive) return msg("messages.thinking");
  // A start or end of 0 counts as missing, and an end before its start gives no length either, so
  // the label then names no duration.
  if (!startedAt || !endedAt || endedAt < startedAt) return msg("messages.thought");
  // The times are in milliseconds: 1000 and 3500 give 2.5 seconds.
  return msg("messages.thought-for", { seconds: formatDecimals((endedAt - startedAt) / 1000) });
}

/** What the model thinks before it speaks. It folds itself once, when that is over. */
export const Reasoning = memo((props: Props) => {
  const { content, isComplete, isLive } = props;
  const [{ collapsed, hasAutoCollapsed }, setFold] = useState({ collapsed: isComplete, hasAutoCollapsed: isComplete });
  // Set while rendering, so React renders again at once. The flag stops this from repeating, and
  // the click handler carries it along, so a user who opens the text again keeps it open.
  if (isComplete && !hasAutoCollapsed) setFold({ collapsed: true, hasAutoCollapsed: true });
  // What stands below moves up gently, and then the text is gone.
  const [isShown, setShown] = useState(!collapsed);
  // Opening mounts the text at once; closing leaves it until the animation ends.
  if (!collapsed && !isShown) setShown(true);
  const isActive = isLive && !isComplete;
  return (
    <div className={styles.reasoning}>
      <button
        aria-expanded={!collapsed}
        className={classNames(styles.pill, isActive && styles.active)}
        type="button"
        onClick={() => setFold({ collapsed: !collapsed, hasAutoCollapsed })}
      >
        <span className={styles.label}>{labelOf(props)}</span>
        <Icon className={styles.chevron} drawing={chevronIcon} />
      </button>
      {isShown && (
        <div
          className={classNames(styles.fold, collapsed && styles.folding)}
          onAnimationEnd={() => setShown(!collapsed)}
        >
          <div className={styles.frame}>
            <div className={styles.text} dir="auto">
              <PlainText text={content || msg("messages.thinking-empty")} />
            </div>
          </div>
        </div>
      )}
    </div>
  );
});
Reasoning.displayName = "Reasoning";
