import { VirtualMachine } from "#runtime/vm.ts";
import { slice } from "#widgets/slice.ts";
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

const SET_VM = "zorbel-gui/vm/SET_VM";

export const vmReducer = slice<VirtualMachine>(initialState, { [SET_VM]: (_state, { vm }) => vm });
