/*
 * Joins the editor page to the main process. The named operations go straight through `call`,
 * while writing files is left to `write-stream.ts`. For an export the main process sends an event
 * with a request number, the exporter that the page has registered makes the project, and
 * `projectExported` carries it back under that number.
 */
import { call, expose, onEvent, values } from "./common.ts";
import type { ProjectFile } from "./types.ts";
import { findPieces, getFile, startWriteStream } from "./write-stream.ts";

/** The page learns only that it may not; the user is told that the system, not the application, refuses. */
function explainRefusedMedia(): void {
  const { mediaDevices } = navigator;
  if (!mediaDevices) return;
  const original = mediaDevices.getUserMedia.bind(mediaDevices);
  mediaDevices.getUserMedia = async (constraints) => {
    try {
      return await original(constraints);
    } catch (error) {
      const { name, message } = error as DOMException;
      // Other refusals pass without a report. The page gets the browser's error in either case, as
      // it is thrown again below.
      if (name === "NotAllowedError" && /system/i.test(message)) {
        await call("mediaRefused", constraints?.video ? "video" : "audio");
      }
      throw error;
    }
  };
}

explainRefusedMedia();

/**
 * Stands until the page registers its own. Its rejection becomes null below, so a request that
 * comes too early is still answered.
 */
let exportProject: () => Promise<ProjectFile> = async () => {
  throw new Error("There is no project yet");
};
onEvent("exportProject", (request) => {
  exportProject()
    .catch(() => null)
    .then((project) => call("projectExported", request, project))
    .catch(() => {});
});

expose(
  "editor",
  {
    getInitialFile: true,
    getFile: true,
    openedFile: true,
    setProjectChanged: true,
    setStageFullScreen: true,
    showOpenFilePicker: true,
    showSaveFilePicker: true,
    setLocale: true,
    openNewWindow: true,
    openDesktopSettings: true,
    openPrivacy: true,
    openAbout: true,
    openAddonSettings: true,
    openPackager: true,
    getCustomisations: true,
    nextDownload: true,
    putSecret: true,
    readSecret: true,
    isListening: true,
  },
  {
    isInitiallyFullScreen: values.isInitiallyFullScreen === true,
    collaborationServer: values.collaborationServer as string | null,
    getFile,
    findPieces,
    startWriteStream,
    // The listener above looks the exporter up at each event, so a later one simply takes the
    // place of the earlier.
    setProjectExporter(exporter: typeof exportProject) {
      exportProject = exporter;
    },
  },
);
