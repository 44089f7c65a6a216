/*
 * Gives the plain text of a docx, without formatting or outer blanks.
 */
import { extractRawText } from "mammoth";

export async function readDocument(arrayBuffer: ArrayBuffer): Promise<string> {
  return (await extractRawText({ arrayBuffer })).value.trim();
}
