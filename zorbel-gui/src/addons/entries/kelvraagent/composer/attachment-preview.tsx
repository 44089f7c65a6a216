/*
 * Shows one attachment in a modal dialog, as its picture or else as text, and moves the keyboard
 * focus into the dialog and back. Whether it is open is up to the caller: Escape, the close button
 * and a click beside the dialog only call onClosePreview, and the dialog goes when the caller then
 * passes no attachment.
 */
import { useEffect, useRef } from "react";
import type { ChatAttachment } from "../chat/types.ts";
import { msg } from "../texts.ts";
import styles from "./attachment-preview.module.css";

interface HostProps {
  previewAttachment?: ChatAttachment | null;
  onClosePreview: () => void;
}

/**
 * Mounts the dialog anew for each opening, so the focus effect below runs once at the start and
 * its cleanup once at the end.
 */
export const AttachmentPreviewHost = ({ previewAttachment, onClosePreview }: HostProps) =>
  previewAttachment && <AttachmentPreviewModal attachment={previewAttachment} onClose={onClosePreview} />;

interface Props {
  attachment: ChatAttachment;
  onClose: () => void;
}

/** Shows what an attachment holds, over the panel. */
export function AttachmentPreviewModal({ attachment, onClose }: Props) {
  const { content, image, kind, mimeType, name, preview } = attachment;
  const closeButton = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    // Has to be read before the focus moves, or the close button would count as the opener.
    const opener = document.activeElement as HTMLElement | null;
    closeButton.current?.focus();
    return () => opener?.focus();
  }, []);
  useEffect(() => {
    const handleKeyDown = (event: KeyboardEvent) => {
      if (event.key === "Escape") onClose();
    };
    // Listens on the document, so Escape works even when the focus has left the dialog.
    document.addEventListener("keydown", handleKeyDown);
    return () => document.removeEventListener("keydown", handleKeyDown);
  }, [onClose]);
  // Clicks inside the dialog bubble up to here too, but their target is not the overlay itself, so
  // they leave it open.
  return (
    <div className={styles.overlay} onClick={({ currentTarget, target }) => target === currentTarget && onClose()}>
      <div aria-label={name} aria-modal="true" className={styles.previewModal} role="dialog">
        <h2 className={styles.header}>{name}</h2>
        <p className={styles.meta}>{`${kind} · ${mimeType || "unknown"}`}</p>
        {image ? (
          <img alt={name} className={styles.picture} src={image} />
        ) : (
          <pre className={styles.content}>{preview || content}</pre>
        )}
        <button className={styles.closeButton} ref={closeButton} type="button" onClick={onClose}>
          {msg("attachment.close")}
        </button>
      </div>
    </div>
  );
}
