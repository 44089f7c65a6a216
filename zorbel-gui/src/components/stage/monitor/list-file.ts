import type { IntlShape, MessageDescriptor } from "react-intl";
import type { ListItem } from "#runtime/stage/monitors/values.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { downloadBlob } from "../../../lib/download-blob.ts";
import { parseCsv } from "./csv.ts";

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
async function readListFile(file: File, intl: IntlShape): Promise<string[]> {
  const text = await file.text();
  const rows = parseCsv(text);
  const numberOfColumns = rows[0].length;
  if (numberOfColumns > 1) {
    // The page's own prompt gives a promise here.
    const answer = await window.prompt(intl.formatMessage(messages.columnPrompt, { numberOfColumns }));
    const column = Number.parseInt(answer ?? "", 10);
    if (!Number.isNaN(column)) return rows.flatMap((row) => row[column - 1] ?? []);
  }
  return text.replaceAll("\r", "").split("\n");
}

export async function importList(vm: VirtualMachine, list: ListSource, file: File, intl: IntlShape): Promise<void> {
  vm.setVariableValue(list.targetId, list.id, await readListFile(file, intl));
}

export function exportList(vm: VirtualMachine, list: ListSource): void {
  const variable = vm.getVariable(list.targetId, list.id);
  if (!variable) return;
  const text = (variable.value as ListItem[]).join("\r\n");
  downloadBlob(`${variable.name}.txt`, new Blob([text], { type: "text/plain;charset=utf-8" }));
}
