/*
 * Shows a button that opens the file chooser and lists the names of the current files. The choice
 * is kept by the owner: it goes out through onChange and comes back as files.
 */
import { FormattedMessage } from "react-intl";
import { chooseFiles } from "../../../lib/choose-files.ts";
import styles from "./file-input.module.css";

interface Props {
  accept: string;
  disabled?: boolean;
  /**
   * Null shows that nothing is selected. An empty array would read as a selection without names.
   */
  files: readonly File[] | null;
  multiple?: boolean;
  onChange: (files: File[]) => void;
}

/** A button that asks for files and names those that were chosen. */
export function FileInput({ accept, disabled, files, multiple, onChange }: Props) {
  const handleClick = async () => {
    const chosen = await chooseFiles(accept, multiple);
    // An empty choice is not reported, so the files chosen before stay. A new choice replaces them
    // and is not added to them.
    if (chosen.length > 0) onChange(chosen);
  };
  return (
    <button className={styles.button} disabled={disabled} type="button" onClick={() => void handleClick()}>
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
