/*
 * Wraps a component so that it gets a command which lets the user choose a project file and then
 * loads it into the store's editor.
 */
import { useIntl } from "react-intl";
import type { Wrapper } from "../editor-props.ts";
import { useEditorStore } from "../store-hooks.ts";
import { chooseProjectFile, loadChosenFile } from "./project-upload.ts";

/** Offers the command that loads a project from the computer. */
export const FileUploaderHOC: Wrapper = (Inner) =>
  function FileUploader(props) {
    const store = useEditorStore();
    const intl = useIntl();
    const handleStartSelectingFileUpload = async () => {
      const chosen = await chooseProjectFile(props.showOpenFilePicker);
      // Without a chosen file the open project stays untouched.
      if (chosen) await loadChosenFile(store, intl, chosen, Boolean(props.canSave));
    };
    // Comes after the spread, so it wins over a prop of the same name.
    return <Inner {...props} onStartSelectingFileUpload={handleStartSelectingFileUpload} />;
  };
