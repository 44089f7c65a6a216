import type { IntlShape, MessageDescriptor } from "react-intl";
import type { ListItem } from "#runtime/stage/monitors/values.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { downloadBlob } from "../../../lib/download-blob.ts";
import { readText } from "../../../lib/uploads/decode-text.ts";
import { importFiles } from "../../../lib/uploads/import-files.ts";
import type { AppStore } from "../../../reducers/store.ts";
import { countColumns, parseCsv } from "./csv.ts";

const messages = {
  columnPrompt: {
    id: "gui.monitors.importListColumnPrompt",
    defaultMessage: "Which column should be used (1-{numberOfColumns})?",
    description: "Asked when a file with several columns is read into a list",
  },
} satisfies Record<string, MessageDescriptor>;

/** The variable behind a list monitor. */
export interface ListSource {
  id: string;
  targetId: string | null;
}

/** Every line is an item, or one column of a table, for which the user is asked. */
async function readItems(text: string, intl: IntlShape): Promise<string[]> {
  const numberOfColumns = countColumns(text);
  if (numberOfColumns > 1) {
    // The page's own prompt gives a promise here.
    const answer = await window.prompt(intl.formatMessage(messages.columnPrompt, { numberOfColumns }));
    const column = Number.parseInt(answer ?? "", 10);
    if (!Number.isNaN(column)) return parseCsv(text).flatMap((row) => row[column - 1] ?? []);
  }
  // Some spreadsheets end their lines with a carriage return alone.
  return text.includes("\n") ? text.replaceAll("\r", "").split("\n") : text.split("\r");
}

/** Fills a list. A file that holds no text is named to the user, and the list keeps its items. */
export function importList(store: AppStore, list: ListSource, file: File, intl: IntlShape): Promise<void> {
  return importFiles([file], store, async ({ data }) => {
    const items = await readItems(await readText(data.buffer), intl);
    store.getState().zorbelGui.vm.setVariableValue(list.targetId, list.id, items);
  });
}

export function exportList(vm: VirtualMachine, list: ListSource): void {
  const variable = vm.getVariable(list.targetId, list.id);
  if (!variable) return;
  const text = (variable.value as ListItem[]).join("\r\n");
  downloadBlob(`${variable.name}.txt`, new Blob([text], { type: "text/plain;charset=utf-8" }));
}
