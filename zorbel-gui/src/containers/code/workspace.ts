import type { Kit } from "#block-kit/kit.ts";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { AppStore } from "../../reducers/store.ts";

/** What every part of the code area works with. */
export interface CodeAreaContext {
  kit: Kit;
  store: AppStore;
  vm: VirtualMachine;
  workspace: CodeWorkspace;
}
