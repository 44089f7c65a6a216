import { call, expose, onEvent, values } from "./common.ts";
import type { EditorHost, FileId, ProjectFile, WriteStream } from "./types.ts";
import { PLACE_SIZE } from "./wire.ts";

async function startWriteStream(id: FileId): Promise<WriteStream> {
  const stream = await call<number>("openWriteStream", id);
  // A whole archive may come in one call, or in many that do not wait for each other. While one part is written the next
  // ones are already on their way.
  const underWay: Promise<unknown>[] = [];
  let lastSent: Promise<unknown> = Promise.resolve();
  const send = async (all: Uint8Array, before: Promise<unknown>, parts: Promise<unknown>[]) => {
    await before;
    for (let start = 0; start < all.length; start += PLACE_SIZE) {
      const part = call("writeBytes", stream, all.subarray(start, start + PLACE_SIZE));
      part.catch(() => {});
      parts.push(part);
      underWay.push(part);
      if (underWay.length > 2) await underWay.shift();
    }
  };
  return Object.freeze({
    async write(bytes: ArrayBuffer | Uint8Array) {
      const parts: Promise<unknown>[] = [];
      const sent = send(bytes instanceof Uint8Array ? bytes : new Uint8Array(bytes), lastSent, parts);
      lastSent = sent.catch(() => {});
      await sent;
      await Promise.all(parts);
    },
    close: () => call<void>("closeWriteStream", stream),
    abort: () => call<void>("abortWriteStream", stream),
  });
}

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
      if (name === "NotAllowedError" && /system/i.test(message)) {
        await call("mediaRefused", constraints?.video ? "video" : "audio");
      }
      throw error;
    }
  };
}

explainRefusedMedia();

let exportProject: () => Promise<ProjectFile> = async () => {
  throw new Error("There is no project yet");
};
onEvent("exportProject", (request) => {
  exportProject()
    .catch(() => null)
    .then((project) => call("projectExported", request, project))
    .catch(() => {});
});

const operations: (keyof EditorHost)[] = [
  "getInitialFile",
  "getFile",
  "openedFile",
  "setProjectChanged",
  "setStageFullScreen",
  "showOpenFilePicker",
  "showSaveFilePicker",
  "setLocale",
  "openNewWindow",
  "openDesktopSettings",
  "openPrivacy",
  "openAbout",
  "openAddonSettings",
  "openPackager",
  "getCustomisations",
  "nextDownload",
  "putSecret",
  "readSecret",
];

expose("editor", operations, {
  isInitiallyFullScreen: values.isInitiallyFullScreen === true,
  collaborationServer: values.collaborationServer as string | null,
  startWriteStream,
  setProjectExporter(exporter: typeof exportProject) {
    exportProject = exporter;
  },
});
