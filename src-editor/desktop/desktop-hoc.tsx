import { type ComponentType, useCallback, useEffect, useState } from "react";
import type { Texts } from "#bridge/types.ts";
import { APP_NAME, addresses } from "#distribution/product.ts";
import type { EditorProps, HostCommand } from "#gui/index.ts";
import { readStored, writeStored } from "#gui/lib/local-storage.ts";
import { useEditorState, useEditorStore } from "#gui/lib/store-hooks.ts";
import { judgedCode } from "#runtime/compiler/custom-code.ts";
import { host } from "../host.ts";
import { setPromptTexts } from "../prompt/prompt.ts";
import { startAddonsWhenReady } from "./addons.ts";
import type { WrappedFileHandle } from "./file-handle.ts";
import { findAssets } from "./find-assets.ts";
import { loadFirstProject } from "./first-project.ts";
import { unsavedId } from "./unsaved-id.ts";

const USERNAME_KEY = "pq:username";
export const storedUsername = (): string => readStored(USERNAME_KEY) ?? "player";

// Kept here, since a change of language mounts the component anew.
let lastTitle = "";
let lastTexts: Texts = {};

/** The main process asks the user itself, and the desktop has no location to give. */
const securityManager = {
  canReadClipboard: async () => true,
  canNotify: async () => true,
  canGeolocate: async () => false,
};

/** Joins the editor with the main process: its first project, its window, and its commands. */
export function DesktopHOC(Inner: ComponentType<EditorProps>): ComponentType<EditorProps> {
  return function Desktop(props) {
    const store = useEditorStore();
    const [projectTitle, setProjectTitle] = useState(lastTitle);
    const handleUpdateProjectTitle = useCallback((title: string) => {
      lastTitle = title;
      document.title = title || APP_NAME;
      setProjectTitle(title);
    }, []);

    useEffect(() => {
      void loadFirstProject(store, (title) => title && handleUpdateProjectTitle(title));
      void startAddonsWhenReady(store);
      host.setProjectExporter(async () => {
        const { pq, vm } = store.getState().zorbelGui;
        const identity = { unsavedId: unsavedId(vm), hasFile: pq.fileHandle !== null };
        const data = await vm.saveProjectZb3("arraybuffer");
        return { name: `${lastTitle || "project"}.zb3`, data, judgedCode: judgedCode(vm.runtime), ...identity };
      });
    }, [store, handleUpdateProjectTitle]);
    const texts = useReports();

    return (
      <Inner
        {...props}
        projectTitle={projectTitle}
        onUpdateProjectTitle={handleUpdateProjectTitle}
        onClickAbout={aboutCommands(texts)}
        onClickNewWindow={() => void host.openNewWindow()}
        onClickDesktopSettings={() => void host.openDesktopSettings()}
        // The button of the menu bar gives its event.
        onClickAddonSettings={(search) => void host.openAddonSettings(typeof search === "string" ? search : null)}
        onClickPackager={() => void host.openPackager()}
        securityManager={securityManager}
      />
    );
  };
}

/** Tells the main process what it needs of the editor's state. Gives its texts in the editor's language. */
function useReports(): Texts {
  const store = useEditorStore();
  const [texts, setTexts] = useState(lastTexts);
  const locale = useEditorState((state) => state.locales.locale);
  const isStageFullScreen = useEditorState((state) => state.zorbelGui.mode.isFullScreen);
  const isProjectChanged = useEditorState((state) => state.zorbelGui.projectChanged);
  const fileHandle = useEditorState((state) => state.zorbelGui.pq.fileHandle) as WrappedFileHandle | null;
  const username = useEditorState((state) => state.zorbelGui.pq.username);

  useEffect(() => {
    // Tells screen readers how to speak, and the browser which shapes Chinese letters have.
    document.documentElement.lang = locale;
    void host.setLocale(locale).then((received) => {
      lastTexts = received;
      setTexts(received);
      setPromptTexts({ ok: received["prompt.ok"], cancel: received["prompt.cancel"] });
    });
  }, [locale]);
  useEffect(() => void host.setStageFullScreen(isStageFullScreen), [isStageFullScreen]);
  useEffect(() => void host.setProjectChanged(isProjectChanged), [isProjectChanged]);
  const fileId = fileHandle?.id ?? null;
  useEffect(() => reportFile(fileId), [fileId]);
  useEffect(() => {
    if (fileId !== null) findAssets(fileId, store.getState().zorbelGui.vm.assets);
  }, [store, fileId]);
  useEffect(() => keepUsername(username), [username]);
  return texts;
}

let keptUsername = storedUsername();

/** A name that nobody has changed here must not take the place of one that another window has stored since. */
function keepUsername(username: string): void {
  if (username === keptUsername) return;
  keptUsername = username;
  writeStored(USERNAME_KEY, username);
}

let reportedFile: string | null | undefined;

/** The first "no file" says nothing: the window's file is still being loaded, and a reload has to find it again. */
function reportFile(id: string | null): void {
  if (reportedFile === undefined && id === null) return;
  if (reportedFile === id) return;
  reportedFile = id;
  void host.openedFile(id);
}

function aboutCommands(texts: Texts): HostCommand[] {
  const { sourceCode } = addresses;
  const title = (id: string) => texts[`in-app-about.${id}`] ?? "";
  return [
    { title: title("desktop-settings"), onClick: () => void host.openDesktopSettings() },
    { title: title("privacy"), onClick: () => void host.openPrivacy() },
    { title: title("about"), onClick: () => void host.openAbout() },
    ...(sourceCode ? [{ title: title("source-code"), onClick: () => void window.open(sourceCode) }] : []),
  ];
}
