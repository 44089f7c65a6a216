import type { IntlShape, MessageDescriptor } from "react-intl";
import { joinPieces, packArchive } from "#runtime/serialise/pack.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { fixedText } from "../../lib/fixed-text.ts";
import { formatText } from "../../lib/format-text.ts";
import { guiLog } from "../../lib/log.ts";
import { guiStorage } from "../../lib/storage/gui-storage.ts";

/**
 * In bytes of the archive. Stored as numbers, each takes up to four characters of the five million that the page may
 * keep, and languages, themes and settings need room beside it.
 */
const LARGEST_DEFAULT_PROJECT = 1_000_000;

const tooLargeMessage: MessageDescriptor = {
  id: "pq.defaultProject.tooLarge",
  defaultMessage:
    "This project is too large to be the default project: it has {size} MB, and at most {limit} MB can be kept.",
  description: "Alert; nothing was changed",
};

const noProjectMessage: MessageDescriptor = {
  id: "pq.defaultProject.noProject",
  defaultMessage: "Cannot save default project: VM not available",
  description: "Alert; the editor has no project at all",
};

const restoredMessage: MessageDescriptor = {
  id: "pq.defaultProject.restored",
  defaultMessage: "Default project has been restored to original. It will load on next startup.",
  description: "Alert",
};

/** Makes the open project the one that new windows and "New" begin with. */
export async function setDefaultProject(vm: VirtualMachine | null, intl: IntlShape): Promise<void> {
  if (!vm) {
    guiLog.error("VM not available");
    alert(intl.formatMessage(noProjectMessage));
    return;
  }
  if (vm.runtime.targets.length === 0) guiLog.warn("VM has no targets, project may be empty");
  try {
    const archive = await packProject(vm);
    if (archive.byteLength > LARGEST_DEFAULT_PROJECT) {
      const inMegabytes = (bytes: number) => intl.formatNumber(bytes / 1_000_000, { maximumFractionDigits: 1 });
      const values = { size: inMegabytes(archive.byteLength), limit: inMegabytes(LARGEST_DEFAULT_PROJECT) };
      alert(intl.formatMessage(tooLargeMessage, values));
      return;
    }
    guiStorage.setCustomDefaultProject(archive);
    alert(fixedText("当前作品已设置为默认作品，下次启动时将加载此作品。"));
  } catch (error) {
    guiLog.error("Failed to save project as default:", error);
    alert(fixedText("保存默认作品失败: {error}", { error: (error as Error).message }));
  }
}

/** Where the runtime cannot pack the project, its single files are packed here. */
async function packProject(vm: VirtualMachine): Promise<ArrayBuffer> {
  try {
    const archive = await vm.saveProjectZb3("arraybuffer");
    if (archive?.byteLength) return archive;
    guiLog.warn("Empty project data from saveProjectZb3");
  } catch (error) {
    guiLog.warn("saveProjectZb3 failed", error);
  }
  const files = Object.entries(vm.saveProjectZb3DontZip());
  if (files.length === 0) throw new Error("No project files returned from saveProjectZb3DontZip");
  return joinPieces(await packArchive(files)).buffer;
}

/** New windows and "New" begin with the project that ships. */
export function restoreDefaultProject(): void {
  guiStorage.removeCustomDefaultProject();
  guiLog.log("Restored to original default project");
  alert(formatText(restoredMessage));
}
