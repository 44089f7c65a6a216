import type { PreparedRuntime } from "#block-kit/index.ts";
import type { Kit } from "#block-kit/kit.ts";
import { type BlockShape, editorBlockShape, setBlockShape } from "#block-kit/render/block-shape.ts";
import { loadedPart, loadOnce } from "#widgets/on-demand/load-once.ts";

let prepareBlockEditor: (vm: PreparedRuntime, useCatBlocks?: boolean) => Kit;

let findBlockShape = async (): Promise<BlockShape> => editorBlockShape;

/** Says which shape blocks have from the first one on. */
export function setFirstBlockShape(find: typeof findBlockShape): void {
  findBlockShape = find;
}

export async function blockKit(): Promise<Kit> {
  const [module, shape] = await Promise.all([import("#block-kit/index.ts"), findBlockShape()]);
  setBlockShape(module.kit.BlockSvg, shape);
  prepareBlockEditor = module.prepareBlockEditor;
  // The kit leaves out far blocks by itself. Scripts that used to add this look for the marks.
  return Object.assign(module.kit, {
    __pqOffscreenTopBlockCullingPatched: true,
    __pqOffscreenCullingScreenMargin: 480,
  });
}

/** Brings the block kit into the page. It is large, and only the code area and a few dialogs need it. */
export const blockEditorLoader = {
  load: (): Promise<Kit> => loadOnce(blockKit),
  get(): Kit {
    const kit = loadedPart(blockKit);
    if (!kit) throw new Error("zorbel-blocks is not loaded yet");
    return kit;
  },
  isLoaded: (): boolean => loadedPart(blockKit) !== undefined,
  /** The loaded kit, tied to the runtime. `useCatBlocks` chooses the hats of workspaces that are made afterwards. */
  prepare: (vm: PreparedRuntime, useCatBlocks = false): Kit => prepareBlockEditor(vm, useCatBlocks),
};
