/*
 * Turns a file the user has chosen into an attachment for the chat. The extension, or failing that
 * the type, picks a reader, which gives the kind and the content; `readAttachmentFile` adds id,
 * name and preview. Errors of the readers go to the console and are replaced by a message for the
 * user, and `importFile` turns that message into an attachment marked as failed. The libraries for
 * documents and spreadsheets are loaded when the first such file comes.
 */
import { readText } from "../../../../lib/uploads/decode-text.ts";
import type { ChatAttachment } from "../chat/types.ts";
import { msg } from "../texts.ts";
import { readPicture } from "./read-picture.ts";

/**
 * These sets serve both the file picker and the choice of a reader, so an extension added to one
 * of them needs a reader that can handle it.
 */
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
  "txt md markdown json js ts tsx jsx css less html xml yaml yml csv log ucf svg".split(" "),
);

const imageExtensions: ReadonlySet<string> = new Set("png jpg jpeg gif webp bmp".split(" "));

/** What the file picker offers. */
export const acceptedFiles = [
  ...new Set([
    ...textAttachmentExtensions,
    ...documentAttachmentExtensions,
    ...spreadsheetAttachmentExtensions,
    ...imageExtensions,
  ]),
]
  .map((extension) => `.${extension}`)
  .join();

const LONGEST_PREVIEW = 1200;

/**
 * The limit holds for the text without the notice: 1200 characters stay as they are, while 1201
 * become 1200 and the notice.
 */
export const truncatePreview = (text: string, limit = LONGEST_PREVIEW): string =>
  text.length <= limit ? text : `${text.slice(0, limit)}\n\n${msg("attachment.cut")}`;

export async function readFileAsArrayBuffer(file: File): Promise<ArrayBuffer> {
  try {
    // Without `await` here a failed read would leave the function as a rejected promise and pass
    // by the `catch`.
    return await file.arrayBuffer();
  } catch (error) {
    throw new Error((error instanceof Error && error.message) || `Failed to read file: ${file.name}`);
  }
}

/**
 * "Marks.XLSX" gives "xlsx" and "a.tar.gz" gives "gz". A name without a dot gives an empty string,
 * which is in none of the sets.
 */
const extensionOf = ({ name }: File): string =>
  (name.includes(".") ? name.slice(name.lastIndexOf(".") + 1) : "").toLowerCase();

type Reading = Pick<ChatAttachment, "kind" | "content" | "image">;

export async function readTextAttachment(file: File): Promise<Reading> {
  return { kind: "text-file", content: await readText(await readFileAsArrayBuffer(file)) };
}

async function readDocument(file: File): Promise<Reading> {
  // Loaded on demand, so that nobody pays for the library before opening a document.
  const { extractRawText } = await import("mammoth");
  const { value } = await extractRawText({ arrayBuffer: await readFileAsArrayBuffer(file) });
  return { kind: "document", content: value.trim() };
}

async function readWorkbook(file: File): Promise<Reading> {
  const { readSpreadsheet } = await import("./read-spreadsheet.ts");
  const bytes = await readFileAsArrayBuffer(file);
  const extension = extensionOf(file);
  // A zero byte near the start tells a binary workbook from a text. A csv is a text whatever it
  // holds: in UTF-16 its plain letters have zero bytes too.
  const isBook = extension !== "csv" && new Uint8Array(bytes).subarray(0, 32).includes(0);
  // The library would take anything else for a text. Many programs do write one and call it "xls".
  if (!isBook && extension !== "csv" && extension !== "xls") throw new Error("These bytes are no workbook");
  // The type of the argument matters: bytes are read as a workbook with its dates, a string as a
  // table whose cells stay texts.
  return { kind: "spreadsheet", content: readSpreadsheet(isBook ? bytes : await readText(bytes)) };
}

async function readImage(file: File): Promise<Reading> {
  const { address, height, width } = await readPicture(file);
  // The content is a text for pictures too, as the preview and the check for zero characters rely
  // on it. The size is that of the file, even if the picture at `address` was made smaller.
  return { kind: "image", content: `A picture, ${width} × ${height} pixels`, image: address };
}

/**
 * A known extension wins over the type, so a "docx" that claims to be text still goes to the
 * document reader. The type counts just for names that no set knows; null means that no reader
 * fits.
 */
function readerOf(file: File): ((file: File) => Promise<Reading>) | null {
  const extension = extensionOf(file);
  if (documentAttachmentExtensions.has(extension)) return readDocument;
  if (spreadsheetAttachmentExtensions.has(extension)) return readWorkbook;
  if (imageExtensions.has(extension)) return readImage;
  return textAttachmentExtensions.has(extension) || file.type.startsWith("text/") ? readTextAttachment : null;
}

async function read(file: File): Promise<Reading> {
  const reader = readerOf(file);
  // Thrown outside the `try`, as the `catch` below would replace this message, which names the
  // file, with the general one.
  if (!reader) throw new Error(msg("attachment.unsupported", { name: file.name }));
  try {
    // It has to be awaited inside the `try` for a failure of the reader to be caught there.
    const reading = await reader(file);
    // Almost any bytes can be taken for a text.
    if (reading.content.includes("\0")) throw new Error("These bytes are no text");
    return reading;
  } catch (error) {
    // What the libraries say is for programmers.
    console.warn("[KelvraAgent] Failed to read a file", error);
    throw new Error(msg("attachment.broken"));
  }
}

/** Fails with a message for the user. */
export async function readAttachmentFile(file: File): Promise<ChatAttachment> {
  // What this throws already has its final wording, which `importFile` shows as the reason.
  const reading = await read(file);
  return {
    id: crypto.randomUUID(),
    name: file.name,
    mimeType: file.type || "application/octet-stream",
    ...reading,
    preview: truncatePreview(reading.content),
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
    // It is a text file whatever was chosen, since its content is now the message. `hasFailed` is
    // what sets it apart, and the composer then shows the preview as a note on the card.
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
