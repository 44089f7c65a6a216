import type { ComponentType } from "react";
import GUI, { AppStateHOC, type EditorProps } from "#gui/index.ts";
import { CloudProviderHOC } from "./cloud/cloud-provider-hoc.tsx";
import { DesktopHOC, storedUsername } from "./desktop/desktop-hoc.tsx";
import { showOpenFilePicker, showSaveFilePicker } from "./desktop/file-handle.ts";
import { ErrorContainerHOC } from "./error-container-hoc.tsx";
import { host } from "./host.ts";

/** The editor asks for some address; variables are shared between the windows of this computer instead. */
const CLOUD_HOST = "wss://cloud.invalid";

const Editor: ComponentType<EditorProps> = ErrorContainerHOC(AppStateHOC(DesktopHOC(CloudProviderHOC(GUI))));

/** The editor as a desktop application shows it. */
export function GUIWithProps() {
  return (
    <Editor
      isZorbelDesktop
      isFullScreen={host.isInitiallyFullScreen}
      username={storedUsername()}
      canEditTitle
      canModifyCloudData
      canUseCloud
      cloudHost={CLOUD_HOST}
      backpackVisible
      backpackHost="_local_"
      showOpenFilePicker={showOpenFilePicker}
      showSaveFilePicker={showSaveFilePicker}
    />
  );
}
