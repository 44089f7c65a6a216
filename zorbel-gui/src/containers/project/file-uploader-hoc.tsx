/*
 * Gives the wrapped component a command that lets the user choose a project file and then loads
 * it. Nothing happens when no file comes back; an error from choosing or loading closes the file
 * menu and is shown.
 */
import { useIntl } from "react-intl";
import type { Wrapper } from "../../lib/editor-props.ts";
import { showProjectError } from "../../lib/project/load-project.ts";
import { chooseProjectFile, loadChosenFile } from "../../lib/project/project-upload.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";
import { closeFileMenu } from "../../reducers/menus.ts";

/** Offers the command that loads a project from the computer. */
export const FileUploaderHOC: Wrapper = (Inner) =>
  function FileUploader(props) {
    const store = useEditorStore();
    const intl = useIntl();
    const handleStartSelectingFileUpload = async () => {
      try {
        const chosen = await chooseProjectFile(props.showOpenFilePicker);
        if (chosen) await loadChosenFile(store, intl, chosen, Boolean(props.canSave));
      } catch (error) {
        store.dispatch(closeFileMenu());
        showProjectError(store, error);
      }
    };
    // Placed after the spread, so it replaces a prop of the same name.
    return <Inner {...props} onStartSelectingFileUpload={handleStartSelectingFileUpload} />;
  };
