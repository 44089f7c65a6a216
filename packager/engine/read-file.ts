import { toBase64 } from "#runtime/util/base64.ts";

/** The file may have gone since it was chosen. */
async function read(file: Blob, form: string): Promise<Uint8Array<ArrayBuffer>> {
  try {
    return new Uint8Array(await file.arrayBuffer());
  } catch (error) {
    throw new Error(`Cannot read as ${form}: ${error}`);
  }
}

export const readAsArrayBuffer = (file: Blob): Promise<Uint8Array<ArrayBuffer>> => read(file, "array buffer");

/** The file as an address that holds its content. */
export const readAsDataURL = async (file: Blob): Promise<string> =>
  `data:${file.type};base64,${toBase64(await read(file, "URL"))}`;
