/*
 * Builds the editor component by putting a chain of wrappers around `GUIContainer`, and exports it
 * with the few other things that a host needs. `reduceRight` begins at the end of the list, so
 * `CloudManagerHOC` is applied first and sits directly around the container, while
 * `LocalizationHOC` is applied last and encloses the rest. The order of the list is therefore the
 * order of nesting, and moving an entry changes what it encloses.
 */
import type { ComponentType } from "react";
import { setAppElement } from "#widgets/dialogs/dialog-window.tsx";
import { ErrorBoundaryHOC } from "./components/gui/error-boundary/error-boundary-hoc.tsx";
import { GUIContainer } from "./containers/gui.tsx";
import { FileUploaderHOC } from "./containers/project/file-uploader-hoc.tsx";
import { ProjectFetcherHOC } from "./containers/project/project-fetcher-hoc.tsx";
import { ProjectSaverHOC } from "./containers/project/project-saver-hoc.tsx";
import { ProjectTitleHOC } from "./containers/project/project-title-hoc.tsx";
import { CloudManagerHOC } from "./containers/root/cloud-manager-hoc.tsx";
import { FontLoaderHOC } from "./containers/root/font-loader-hoc.tsx";
import { FullScreenResizeHOC } from "./containers/root/full-screen-resize-hoc.tsx";
import { LocalizationHOC } from "./containers/root/localization-hoc.tsx";
import { ThemeHOC } from "./containers/root/theme-hoc.tsx";
import { VMListenerHOC } from "./containers/root/vm-listener-hoc.tsx";
import { VMManagerHOC } from "./containers/root/vm-manager-hoc.tsx";
import type { EditorProps, Wrapper } from "./lib/editor-props.ts";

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

/**
 * `Object.assign` returns its first argument, so this is the outermost component itself, with
 * `setAppElement` attached as a property for hosts to call.
 */
export default GUI;
export { AppStateHOC } from "./containers/root/app-state-hoc.tsx";
export type { EditorProps, HostCommand } from "./lib/editor-props.ts";
export { setUsageListener } from "./lib/usage.ts";
