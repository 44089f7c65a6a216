import type { ChatAttachment } from "../chat/types.ts";
import { msg } from "../texts.ts";
import { decodeText } from "./decode-text.ts";

export const documentAttachmentExtensions: ReadonlySet<string> = new Set(["docx"]);
export const spreadsheetAttachmentExtensions: ReadonlySet<string> = new Set([
  "xls",
  "xlsx",
  "xlsm",
  "xlsb",
  "csv",
  "ods",
]);
export const textAttachmentExtensions: ReadonlySet<string> = new Set(
  "txt md markdown json js ts tsx jsx css less html xml yaml yml csv log ucf".split(" "),
);

/** What the file picker offers. */
export const acceptedFiles = [
  ...new Set([...textAttachmentExtensions, ...documentAttachmentExtensions, ...spreadsheetAttachmentExtensions]),
]
  .map((extension) => `.${extension}`)
  .join();

const LONGEST_PREVIEW = 1200;

export const truncatePreview = (text: string, limit = LONGEST_PREVIEW): string =>
  text.length <= limit ? text : `${text.slice(0, limit)}\n\n${msg("attachment.cut")}`;

export async function readFileAsArrayBuffer(file: File): Promise<ArrayBuffer> {
  try {
    return await file.arrayBuffer();
  } catch (error) {
    throw new Error((error instanceof Error && error.message) || `Failed to read file: ${file.name}`);
  }
}

const extensionOf = ({ name }: File): string =>
  (name.includes(".") ? name.slice(name.lastIndexOf(".") + 1) : "").toLowerCase();

type Reading = Pick<ChatAttachment, "kind" | "content">;

export async function readTextAttachment(file: File): Promise<Reading & { preview: string }> {
  const content = await decodeText(await readFileAsArrayBuffer(file));
  return { content, kind: "text-file", preview: truncatePreview(content) };
}

async function read(file: File): Promise<Reading> {
  const extension = extensionOf(file);
  if (documentAttachmentExtensions.has(extension)) {
    const { readDocument } = await import("./read-document.ts");
    return { kind: "document", content: await readDocument(await readFileAsArrayBuffer(file)) };
  }
  if (spreadsheetAttachmentExtensions.has(extension)) {
    const { readSpreadsheet } = await import("./read-spreadsheet.ts");
    return { kind: "spreadsheet", content: await readSpreadsheet(await readFileAsArrayBuffer(file), extension) };
  }
  if (textAttachmentExtensions.has(extension) || file.type.startsWith("text/")) return readTextAttachment(file);
  throw new Error(msg("attachment.unsupported", { name: file.name }));
}

/** Fails with a message for the user. */
export async function readAttachmentFile(file: File): Promise<ChatAttachment> {
  const { content, kind } = await read(file);
  return {
    id: crypto.randomUUID(),
    name: file.name,
    kind,
    mimeType: file.type || "application/octet-stream",
    content,
    preview: truncatePreview(content),
    meta: { source: "local-file" },
  };
}

/** A file that cannot be read becomes an attachment that says why. */
export async function importFile(file: File): Promise<ChatAttachment> {
  try {
    return await readAttachmentFile(file);
  } catch (error) {
    const reason = (error instanceof Error && error.message) || msg("attachment.unknown-error");
    const text = msg("attachment.failed", { reason });
    return {
      id: `${Date.now()}-${file.name}`,
      name: file.name,
      kind: "text-file",
      mimeType: file.type || "application/octet-stream",
      content: text,
      preview: text,
      meta: { source: "local-file", hasFailed: true },
    };
  }
}
