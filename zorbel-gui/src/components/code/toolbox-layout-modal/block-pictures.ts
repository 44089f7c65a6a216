import type { Kit } from "#block-kit/kit.ts";
import { type BlockPicture, copyBlockPicture } from "../../../lib/block-editor/block-picture.ts";
import { inHiddenWorkspace } from "../../../lib/block-editor/hidden-workspace.ts";
import type { ToolboxBlockEntry } from "../../../lib/toolbox-layout/toolbox-layout.ts";

/** A picture with what it says, for those who do not see it. */
export interface NamedBlockPicture extends BlockPicture {
  name: string;
}

export interface BlockPictures {
  /** Classes from which the texts take their font. */
  className: string;
  byKey: ReadonlyMap<string, NamedBlockPicture>;
}

/** Room for the outline. */
const MARGIN = 1;

/** Draws all blocks in one workspace and keeps only their pictures, since a workspace for each takes seconds. */
export function drawBlockPictures(kit: Kit, blocks: readonly ToolboxBlockEntry[]): BlockPictures {
  return inHiddenWorkspace(kit, { width: 100, height: 100 }, {}, (workspace) => {
    const text = blocks.map(({ xmlText }) => xmlText).join("");
    const ids = kit.Xml.domToWorkspace(kit.Xml.textToDom(`<xml>${text}</xml>`), workspace);
    const pictures = ids.map((id) => {
      const block = workspace.getBlockById(id)!;
      return { ...copyBlockPicture([block], MARGIN), name: block.toString() };
    });
    return {
      className: [...workspace.getInjectionDiv().classList].filter((name) => name !== "injectionDiv").join(" "),
      byKey: new Map(blocks.map(({ key }, index) => [key, pictures[index]])),
    };
  });
}
