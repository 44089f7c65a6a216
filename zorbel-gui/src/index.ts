import type { ComponentType } from "react";
import { setAppElement } from "#widgets/dialogs/dialog-window.tsx";
import { GUIContainer } from "./containers/gui.tsx";
import type { EditorProps, Wrapper } from "./lib/editor-props.ts";
import { ErrorBoundaryHOC } from "./lib/error-boundary-hoc.tsx";
import { FileUploaderHOC } from "./lib/project/file-uploader-hoc.tsx";
import { ProjectFetcherHOC } from "./lib/project/project-fetcher-hoc.tsx";
import { ProjectSaverHOC } from "./lib/project/project-saver-hoc.tsx";
import { ProjectTitleHOC } from "./lib/project/project-title-hoc.tsx";
import { CloudManagerHOC } from "./lib/root/cloud-manager-hoc.tsx";
import { FontLoaderHOC } from "./lib/root/font-loader-hoc.tsx";
import { FullScreenResizeHOC } from "./lib/root/full-screen-resize-hoc.tsx";
import { LocalizationHOC } from "./lib/root/localization-hoc.tsx";
import { ThemeHOC } from "./lib/root/theme-hoc.tsx";
import { VMListenerHOC } from "./lib/root/vm-listener-hoc.tsx";
import { VMManagerHOC } from "./lib/root/vm-manager-hoc.tsx";

/** The editor's root chain, outermost first. */
const wrappers: Wrapper[] = [
  LocalizationHOC,
  ErrorBoundaryHOC("Top Level App"),
  ThemeHOC,
  FullScreenResizeHOC,
  FontLoaderHOC,
  ProjectFetcherHOC,
  ProjectTitleHOC,
  ProjectSaverHOC,
  VMListenerHOC,
  VMManagerHOC,
  FileUploaderHOC,
  CloudManagerHOC,
];

/** The editor. It stands inside `AppStateHOC`, which gives it the store and the texts. */
const GUI: ComponentType<EditorProps> & { setAppElement: typeof setAppElement } = Object.assign(
  wrappers.reduceRight<ComponentType<EditorProps>>((inner, wrap) => wrap(inner), GUIContainer),
  { setAppElement },
);

export default GUI;
export type { EditorProps, HostCommand } from "./lib/editor-props.ts";
export { AppStateHOC } from "./lib/root/app-state-hoc.tsx";
export { setUsageListener } from "./lib/usage.ts";
