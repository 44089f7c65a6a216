import { FormattedMessage } from "react-intl";
import { Modal } from "#widgets/dialogs/modal.tsx";
import type { LibraryMessage } from "../../../lib/libraries/extensions/index.ts";
import styles from "./library-modal.module.css";

type LibraryText = string | LibraryMessage;

export interface LibraryItem {
  id: string;
  name: LibraryText;
  description?: LibraryText;
  /** Address of the picture. */
  rawURL?: string;
}

interface Props {
  data: LibraryItem[];
  id: string;
  title: string;
  onItemSelected: (id: string) => void;
  onRequestClose: () => void;
}

/** Things to choose from, each with its picture. The dialog has closed when the choice is told. */
export function LibraryModal({ data, id, title, onItemSelected, onRequestClose }: Props) {
  const handleSelect = (itemId: string) => {
    onRequestClose();
    onItemSelected(itemId);
  };
  return (
    <Modal className={styles.modalContent} contentLabel={title} id={id} onRequestClose={onRequestClose}>
      <div className={styles.body}>
        {data.map((item) => (
          <button className={styles.item} key={item.id} type="button" onClick={() => handleSelect(item.id)}>
            <img alt="" className={styles.picture} draggable={false} src={item.rawURL} />
            <span className={styles.description}>
              <span className={styles.name}>
                <Text text={item.name} />
              </span>
              {item.description && <Text text={item.description} />}
            </span>
          </button>
        ))}
      </div>
    </Modal>
  );
}

function Text({ text }: { text: LibraryText }) {
  return typeof text === "string" ? text : <FormattedMessage {...text} />;
}
