import type { VirtualMachine } from "#runtime/vm.ts";
import { LazyBlockEditorHOC } from "../../lib/block-editor/lazy-block-editor-hoc.tsx";
import { ErrorBoundaryHOC } from "../../lib/error-boundary-hoc.tsx";
import type { Theme } from "../../lib/themes/theme.ts";
import { Blocks } from "./blocks.tsx";

export interface ConnectedBlocksProps {
  canUseCloud: boolean;
  /** It stays in the page while another tab is selected. */
  isVisible: boolean;
  options: { media: string };
  theme: Theme;
  vm: VirtualMachine;
}

/** The code area. A new theme or language needs a new one. */
export const ConnectedBlocks = ErrorBoundaryHOC("Blocks")(LazyBlockEditorHOC<ConnectedBlocksProps>(Blocks));
