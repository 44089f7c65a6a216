import type { PreparedRuntime } from "#block-kit/index.ts";
import type { Kit } from "#block-kit/kit.ts";

let kit: Kit | null = null;
let prepareBlockEditor: (vm: PreparedRuntime, useCatBlocks?: boolean) => Kit;

/** Brings the block kit into the page. It is large, and only the code area and a few dialogs need it. */
export const blockEditorLoader = {
  async load(): Promise<Kit> {
    if (!kit) {
      const module = await import("#block-kit/index.ts");
      ({ kit, prepareBlockEditor } = module);
      // The kit leaves out far blocks by itself. Scripts that used to add this look for the marks.
      Object.assign(kit, { __pqOffscreenTopBlockCullingPatched: true, __pqOffscreenCullingScreenMargin: 480 });
    }
    return kit;
  },
  get(): Kit {
    if (!kit) throw new Error("zorbel-blocks is not loaded yet");
    return kit;
  },
  isLoaded: (): boolean => kit !== null,
  /** The loaded kit, tied to the runtime. `useCatBlocks` chooses the hats of workspaces that are made afterwards. */
  prepare: (vm: PreparedRuntime, useCatBlocks = false): Kit => prepareBlockEditor(vm, useCatBlocks),
};
