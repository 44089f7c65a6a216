import type { ComponentType } from "react";
import { Modal } from "../dialogs/modal.tsx";
import { LoadNotice } from "./load-notice.tsx";
import type { Load } from "./load-once.ts";
import styles from "./on-demand.module.css";
import { useLoaded } from "./use-loaded.ts";

interface OwnProps<Props> {
  /** That of the dialog itself; the frame that stands in for it has the same. */
  id: string;
  load: Load<ComponentType<Props>>;
  onRequestClose: () => void;
}

/**
 * A dialog whose module is fetched when it first opens; it gets all other properties. A frame stands in for one that
 * takes long or cannot be loaded.
 */
export function LoadedDialog<Props extends object>({ id, load, ...others }: OwnProps<Props> & NoInfer<Props>) {
  const { part, error, isSlow, retry } = useLoaded(load);
  if (part) {
    const Dialog = part as ComponentType<object>;
    return <Dialog {...others} />;
  }
  if (!error && !isSlow) return null;
  const { onRequestClose } = others;
  return (
    <Modal className={styles.dialog} contentLabel="" id={id} onRequestClose={onRequestClose}>
      <LoadNotice hasFailed={Boolean(error)} onClose={onRequestClose} onRetry={retry} />
    </Modal>
  );
}
