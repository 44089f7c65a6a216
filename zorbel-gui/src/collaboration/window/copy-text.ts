import { guiLog } from "../../lib/log.ts";

/** Copies a text by whatever way the page has; the log gets one that could not be copied. */
export async function copyText(text: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text);
  } catch {
    if (!copyBySelecting(text)) guiLog.info("Room URL:", text);
  }
}

function copyBySelecting(text: string): boolean {
  const field = document.createElement("textarea");
  field.value = text;
  Object.assign(field.style, { position: "fixed", left: "-999999px", top: "-999999px" });
  document.body.append(field);
  try {
    field.focus();
    field.select();
    return document.execCommand("copy");
  } catch {
    return false;
  } finally {
    field.remove();
  }
}
