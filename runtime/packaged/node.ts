/** The machine alone, for projects that run under Node without a stage. */
import "./older-engines.ts";
import { Readable, Writable } from "node:stream";
import { createInflateRaw } from "node:zlib";

try {
  new DecompressionStream("deflate-raw");
} catch {
  // Node 18 unpacks everything but the kind that archives have.
  const Native = globalThis.DecompressionStream;
  const Complete = (format: CompressionFormat) => {
    if (format !== "deflate-raw") return new Native(format);
    const inflate = createInflateRaw();
    return { readable: Readable.toWeb(inflate), writable: Writable.toWeb(inflate) };
  };
  globalThis.DecompressionStream = Complete as unknown as typeof DecompressionStream;
}

export { VirtualMachine } from "../vm.ts";
