/*
 * Draws the buttons beside a message: one that copies a given text, and whatever others the caller
 * passes as children. All of them can share `Action`, which uses one label for both the tooltip
 * and screen readers.
 */
import copiedIcon from "lucide-static/icons/check.svg?raw";
import copyIcon from "lucide-static/icons/copy.svg?raw";
import { type ReactNode, useEffect, useState } from "react";
import { Icon } from "../icon.tsx";
import { msg } from "../texts.ts";
import styles from "./actions.module.css";

interface Props {
  drawing: string;
  label: string;
  onClick: () => void;
}

export function Action({ drawing, label, onClick }: Props) {
  return (
    <button aria-label={label} className={styles.action} title={label} type="button" onClick={onClick}>
      <Icon drawing={drawing} />
    </button>
  );
}

/** How long a tick tells that something was copied. */
const TICK = 1500;

function CopyAction({ text }: { text: string }) {
  const [isCopied, setCopied] = useState(false);
  useEffect(() => {
    // `timer` is false while nothing was copied, and `clearTimeout(undefined)` does nothing. The
    // cleanup also stops the timer when the message goes away. A second press during the tick
    // changes no state, so it does not prolong it.
    const timer = isCopied && setTimeout(() => setCopied(false), TICK);
    return () => clearTimeout(timer || undefined);
  }, [isCopied]);
  const copy = () => {
    // A message of blanks alone leaves the clipboard as it was.
    if (!text.trim()) return;
    // The tick waits for the browser to confirm. If it refuses, the icon stays the same and no
    // unhandled rejection is left.
    navigator.clipboard.writeText(text).then(
      () => setCopied(true),
      () => {},
    );
  };
  return <Action drawing={isCopied ? copiedIcon : copyIcon} label={msg("messages.copy-message")} onClick={copy} />;
}

/** What can be done with a message, beside it while the pointer is over it. */
export function Actions({ children, copied }: { children?: ReactNode; copied: string }) {
  return (
    <div className={styles.actions}>
      <div className={styles.buttons}>
        <CopyAction text={copied} />
        {children}
      </div>
    </div>
  );
}
