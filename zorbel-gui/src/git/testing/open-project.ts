import { defaultProjectArchive, ZorbelStorage } from "#runtime/storage/index.ts";
import { buildProject, type SpriteSource } from "#runtime/testing/build.ts";
import { VirtualMachine } from "#runtime/vm.ts";
import { watchProject } from "../operations/history.ts";

/** A machine with an open project, as the git window has it. */
export async function openProject(sprites?: Record<string, SpriteSource>): Promise<VirtualMachine> {
  const vm = new VirtualMachine();
  vm.attachStorage(new ZorbelStorage());
  await vm.loadProject(sprites ? buildProject(sprites) : defaultProjectArchive);
  watchProject(vm);
  return vm;
}
