import { toBase64 } from "#runtime/util/base64.ts";

/** The file as an address that holds its content. */
export async function readAsDataURL(file: Blob): Promise<string> {
  try {
    return `data:${file.type};base64,${toBase64(new Uint8Array(await file.arrayBuffer()))}`;
  } catch (error) {
    throw new Error(`Cannot read as URL: ${error}`);
  }
}
