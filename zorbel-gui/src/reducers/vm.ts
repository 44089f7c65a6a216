import { VirtualMachine } from "#runtime/vm.ts";
import { action, slice } from "#widgets/slice.ts";
import { guiStorage } from "../lib/storage/gui-storage.ts";

/** Above the ten that the interface warns at, or that warning could never show. */
const CLOUD_VARIABLE_LIMIT = 100;

function createVm(): VirtualMachine {
  const vm = new VirtualMachine();
  vm.setCompatibilityMode(true);
  vm.runtime.cloudOptions.limit = CLOUD_VARIABLE_LIMIT;
  vm.attachStorage(guiStorage);
  return vm;
}

/** The one runtime of the window. The editor starts it later. */
const initialState: VirtualMachine = createVm();

const setVm = action("zorbel-gui/vm/SET_VM", (vm: VirtualMachine) => ({ vm }));

export const vmReducer = slice(initialState).on(setVm, (_state, { vm }) => vm);
