import type { VirtualMachine } from "#runtime/vm.ts";
import { ErrorBoundaryHOC } from "../../components/gui/error-boundary/error-boundary-hoc.tsx";
import type { Theme } from "../../lib/themes/theme.ts";
import { Blocks } from "./blocks.tsx";
import { LazyBlockEditorHOC } from "./lazy-block-editor-hoc.tsx";

export interface ConnectedBlocksProps {
  canUseCloud: boolean;
  /** It stays in the page while another tab is selected. */
  isVisible: boolean;
  options: { media: string };
  theme: Theme;
  vm: VirtualMachine;
}

/** The code area. A new language needs a new one. */
export const ConnectedBlocks = ErrorBoundaryHOC("Blocks")(LazyBlockEditorHOC<ConnectedBlocksProps>(Blocks));
