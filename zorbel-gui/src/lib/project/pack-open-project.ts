import { type PackedFiles, unpackFile } from "#runtime/serialise/pack.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { embedGitInProject, hasHistory } from "../../git/repository.ts";

type Options = Parameters<VirtualMachine["saveProjectZb3"]>[1];

/**
 * The open project as a file of its own holds it, its history included. Whoever wants the project alone, as the packager
 * does, asks the runtime for it.
 */
export function packOpenProject(vm: VirtualMachine, options?: Options): Promise<PackedFiles> {
  // What the history goes into is packed with it.
  const isPacking = hasHistory() && "assets";
  return embedGitInProject(vm.saveProjectZb3("files", isPacking ? { isPacking, ...options } : options));
}

async function unpack(files: PackedFiles): Promise<Map<string, Uint8Array>> {
  const contents = files.map(async ([name, file]) => {
    const [piece] = file.pieces;
    // What nobody changes need not be copied.
    return [name, file.isPacked || !piece ? await unpackFile(file) : piece] as const;
  });
  return new Map(await Promise.all(contents));
}

/** The same for a place that keeps every file by itself. */
export const readOpenProject = async (vm: VirtualMachine): Promise<Map<string, Uint8Array>> =>
  unpack(await packOpenProject(vm, { isPacking: false }));

/** The same without the history. */
export const readBareProject = async (vm: VirtualMachine): Promise<Map<string, Uint8Array>> =>
  unpack(await vm.saveProjectZb3("files", { isPacking: false }));
