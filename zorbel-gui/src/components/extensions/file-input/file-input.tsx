import { FormattedMessage } from "react-intl";
import styles from "./file-input.module.css";

interface Props {
  accept: string;
  files: readonly File[] | null;
  onChange: (files: File[] | null) => void;
}

/** A button that asks for files and names those that were chosen. */
export function FileInput({ accept, files, onChange }: Props) {
  const handleClick = () => {
    const chooser = Object.assign(document.createElement("input"), { type: "file", accept, multiple: true });
    chooser.addEventListener("change", () => {
      const chosen = [...(chooser.files ?? [])];
      onChange(chosen.length > 0 ? chosen : null);
    });
    // Some browsers open it only while it is in the page.
    document.body.append(chooser);
    chooser.click();
    chooser.remove();
  };
  return (
    <button className={styles.button} type="button" onClick={handleClick}>
      {files ? (
        <FormattedMessage
          defaultMessage="Selected: {names}"
          description="The chosen files"
          id="pq.fileInput.selected"
          values={{ names: files.map(({ name }) => name).join(", ") }}
        />
      ) : (
        <FormattedMessage
          defaultMessage="No files selected."
          description="On the button that chooses files"
          id="pq.fileInput.none"
        />
      )}
    </button>
  );
}
