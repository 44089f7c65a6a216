import { useIntl } from "react-intl";
import type { Wrapper } from "../../lib/editor-props.ts";
import { chooseProjectFile, loadChosenFile } from "../../lib/project/project-upload.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";

/** Offers the command that loads a project from the computer. */
export const FileUploaderHOC: Wrapper = (Inner) =>
  function FileUploader(props) {
    const store = useEditorStore();
    const intl = useIntl();
    const handleStartSelectingFileUpload = async () => {
      const chosen = await chooseProjectFile(props.showOpenFilePicker);
      if (chosen) await loadChosenFile(store, intl, chosen, Boolean(props.canSave));
    };
    return <Inner {...props} onStartSelectingFileUpload={handleStartSelectingFileUpload} />;
  };
