import type { Kit } from "#block-kit/kit.ts";

let kit: Kit | null = null;

/** Brings the block kit into the page. It is large, and only the code area and a few dialogs need it. */
export const blockEditorLoader = {
  async load(): Promise<Kit> {
    kit ??= (await import("#block-kit/index.ts")).kit;
    return kit;
  },
  get(): Kit {
    if (!kit) throw new Error("zorbel-blocks is not loaded yet");
    return kit;
  },
  isLoaded: (): boolean => kit !== null,
};
