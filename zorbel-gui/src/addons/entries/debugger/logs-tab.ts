/*
 * Collects what is logged and shows it as rows, with buttons to export and to clear them.
 * Everything comes in through addLog, which either counts up the last entry or appends a new one
 * to the list, and the list holds the only store of entries. A row is built once from the parts of
 * an entry that stay, while its count is filled in separately because it can still grow.
 */
import download from "lucide-static/icons/download.svg?raw";
import logs from "lucide-static/icons/scroll-text.svg?raw";
import trash from "lucide-static/icons/trash-2.svg?raw";
import type { Thread } from "#runtime/engine/thread.ts";
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI } from "../../api.ts";
import { addonDownloadBlob } from "../../shared/download-blob.ts";
import type { DebugInterface } from "./debug-interface.ts";
import { DEFAULT_FORMAT, exportLogs } from "./export-logs.ts";
import { createHeaderButton, createHeaderTab, type DebuggerTab } from "./header.ts";
import type { TargetInfo } from "./target-info.ts";
import { VirtualRowList } from "./virtual-row-list.ts";

export type LogType = "log" | "warn" | "error";

export interface LogEntry {
  text: string;
  type: LogType;
  /** How often it came in a row. */
  count: number;
  /** Written by the debugger itself. */
  internal: boolean;
  /**
   * Missing when no thread was given or the thread has no block to name. Rows then get neither a
   * preview nor a link.
   */
  blockId?: string;
  targetId?: string;
  targetInfo?: TargetInfo;
}

/** No row shows more of a text, and the browser would take its time for a long one. */
const LONGEST_TEXT = 500;
/**
 * A tooltip may say more than the row, but it has a limit too.
 */
const LONGEST_TOOLTIP = 5000;

export interface LogsTab extends DebuggerTab {
  addLog(text: unknown, thread: Thread | null, type: LogType | "internal" | "internal-warn"): void;
  clearLogs(): void;
}

/** @param setHasUnreadMessage Called when something is logged that nobody sees, and when it is seen. */
export function createLogsTab(
  api: AddonPublicAPI,
  debug: DebugInterface,
  setHasUnreadMessage: (hasUnread: boolean) => void,
): LogsTab {
  const { addon, msg } = api;
  const { runtime } = addon.tab.traps.vm;

  /** What stands in the first slot of the block that has logged. */
  const previewOf = ({ blockId, targetInfo }: LogEntry): HTMLElement | null => {
    // The non-null marks here and below hold because generateRow asks for a preview only when the
    // entry has both a block and target info.
    const target = runtime.getTargetById(targetInfo!.originalId);
    // Blocks that are no longer found give no inputs, and so no preview instead of an error.
    const inputs = debug.blocksWith(target, blockId!)?.getBlock(blockId!)?.inputs ?? {};
    const inner = Object.values(inputs)[0]?.block;
    return inner ? debug.createBlockPreview(target, inner) : null;
  };

  const generateRow = (entry: LogEntry) => {
    const { blockId, internal, targetInfo, text, type } = entry;
    const icon = element("div", "za-debugger-log-icon");
    if (type !== "log") icon.title = msg(`icon-${type}`);
    const repeats = element("div", "za-debugger-log-repeats");
    const root = element("div", "za-debugger-log", icon, repeats);
    root.classList.toggle("za-debugger-log-internal", internal);
    root.dataset.type = type;
    // Messages of the debugger itself do not come from a block's slot, so a preview would mislead.
    const shown = !internal && blockId && targetInfo ? previewOf(entry) : null;
    if (shown) root.append(shown);
    // A row has room for one line.
    const line = text.slice(0, LONGEST_TEXT).replace(/\r?\n|\r/g, " ");
    // The text is cut before its line breaks are replaced, which keeps the work small for huge
    // texts. An empty text gets a note in italics, as the row would look broken without any.
    const shownText = text ? line : element("i", "", msg("empty-string"));
    // The bdi element keeps right-to-left text from reordering what stands next to it.
    const content = element("div", "za-debugger-log-text", element("bdi", "", shownText));
    content.title = text.slice(0, LONGEST_TOOLTIP);
    root.append(content);
    if (blockId && targetInfo) root.append(debug.createBlockLink(targetInfo, blockId));
    return { root, repeats };
  };

  const list = new VirtualRowList<LogEntry, ReturnType<typeof generateRow>>({
    canAutoScrollToEnd: true,
    placeholder: msg("no-logs"),
    generateRow,
    renderRow({ repeats }, { count }) {
      repeats.hidden = count === 1;
      repeats.textContent = String(count);
    },
    // The count is the one part of an entry that addLog changes afterwards.
    stateOf: ({ count }) => count,
  });

  const exportButton = createHeaderButton(addon.tab, {
    description: msg("export-desc"),
    icon: download,
    text: msg("export"),
  });
  exportButton.addEventListener("click", async ({ shiftKey }) => {
    // Holding Shift asks for a format first. The rows are read only after the answer, and a
    // cancelled or empty one exports nothing.
    const format = shiftKey
      ? await addon.tab.prompt(msg("export"), msg("enter-format"), DEFAULT_FORMAT, { useEditorClasses: true })
      : DEFAULT_FORMAT;
    if (!format) return;
    addonDownloadBlob("logs.txt", exportLogs(list.rows, format, msg("unknown-sprite")));
  });
  const clearButton = createHeaderButton(addon.tab, { icon: trash, text: msg("clear") });
  clearButton.addEventListener("click", () => list.clear());

  let isShown = false;
  return {
    tab: createHeaderTab(addon.tab, { icon: logs, text: msg("tab-logs") }),
    content: list.outerElement,
    buttons: [exportButton, clearButton],
    clearLogs: () => list.clear(),
    show() {
      isShown = true;
      list.show();
      setHasUnreadMessage(false);
    },
    hide() {
      isShown = false;
      list.hide();
    },
    // The kind carries two facts: "internal" becomes a plain log and "internal-warn" a warning,
    // both marked as internal, while the others are types already.
    addLog(value, thread, kind) {
      const internal = kind.startsWith("internal");
      const type = kind === "internal" ? "log" : kind === "internal-warn" ? "warn" : (kind as LogType);
      const text = String(value);
      // Compiled scripts tell only of blocks of add-ons where they are.
      const blockId = (internal && thread?.isCompiled ? thread.topBlock : thread?.peekStack()) ?? undefined;
      const targetId = thread?.target.id;
      // Only the last entry is compared, so the order of events survives: A, A, B, A makes three
      // rows with the counts 2, 1 and 1. The same text from another block or target starts a new
      // row.
      const { last } = list;
      if (
        last?.text === text &&
        last.type === type &&
        last.internal === internal &&
        last.blockId === blockId &&
        last.targetId === targetId
      ) {
        // The entry is changed in place, which the list cannot notice by itself.
        last.count++;
        list.queueUpdateContent();
      } else {
        const entry: LogEntry = { text, type, count: 1, internal, blockId, targetId };
        // Looked up only for a new entry, so a message repeated in a loop does not pay for it each
        // time.
        if (thread) entry.targetInfo = debug.getTargetInfo(thread.target);
        list.append(entry);
      }
      // Internal messages never raise the unread mark.
      if (!isShown && !internal) setHasUnreadMessage(true);
    },
  };
}
