/*
 * Shows one thing at a time at the end of the bar: a message about saving, a command to save, or
 * nothing. An inline alert from the store comes first, and the command appears only while the
 * project has changes.
 */
import { FormattedMessage } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { Spinner } from "#widgets/progress/spinner.tsx";
import type { EditorProps } from "../../lib/editor-props.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { type Alert, filterInlineAlerts } from "../../reducers/alerts.ts";
import { FileMessage, FileName } from "./file-message.tsx";
import { saveProject } from "./project-commands.ts";
import styles from "./save-status.module.css";

/** How the last save went, else the command that saves what has changed. */
export function SaveStatus(props: EditorProps) {
  const store = useEditorStore();
  // Only the first inline alert is shown. An empty list leaves `alert` undefined, which leads on
  // to the save command.
  const [alert] = filterInlineAlerts(useEditorState((state) => state.zorbelGui.alerts.alertsList));
  const isProjectChanged = useEditorState((state) => state.zorbelGui.projectChanged);
  // Undefined while no file is open, and that picks the general label instead of "Save as" with
  // the file's name.
  const fileName = useEditorState((state) => state.zorbelGui.pq.fileHandle?.name);
  if (alert) return <InlineMessage {...alert} />;
  if (!isProjectChanged) return null;
  return (
    <div className={styles.saveNow} role="button" tabIndex={0} onClick={() => saveProject(store, props)}>
      {fileName === undefined ? (
        <span>
          <FormattedMessage
            defaultMessage="Save to your computer"
            description="Saves the project to a file"
            id="gui.menuBar.downloadToComputer"
          />
        </span>
      ) : (
        <FileMessage
          defaultMessage="Save as {file}"
          description="Saves to the open file"
          file={fileName}
          id="pq.menuBar.saveAs"
        />
      )}
    </div>
  );
}

/**
 * `level` doubles as the name of a class in the style sheet, so a new level needs a class there.
 * The spinner keeps its "info" look whatever the level, and `message` is set as a file name after
 * the content.
 */
function InlineMessage({ content, iconSpinner, level, message }: Alert) {
  return (
    <div className={classNames(styles.inlineMessage, styles[level])}>
      {iconSpinner && <Spinner className={styles.spinner} level="info" small />}
      {content}
      {message && (
        <span className={styles.subject}>
          <FileName>{message}</FileName>
        </span>
      )}
    </div>
  );
}
