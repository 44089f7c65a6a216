import type { BlockArgument, BlockJson } from "#block-kit/blocks/json.ts";
import { AddonHooks } from "../../lib/addon-hooks.ts";

/** What a definition would make a block of. */
export function definitionOf(opcode: string): BlockJson | null {
  const definition = AddonHooks.blockly?.Blocks[opcode] as { init?(this: unknown): void } | undefined;
  let json: BlockJson | null = null;
  const receiver = {
    workspace: { options: {} },
    jsonInit(given: BlockJson) {
      json = given;
    },
  };
  try {
    definition?.init?.call(receiver);
  } catch {
    // Some ask the block for more than this one can do, after they have said what they look like.
  }
  return json;
}

/** What a block shows, in its order: words, and the fields, slots and pictures between them. */
export function piecesOf(json: BlockJson): (string | BlockArgument)[] {
  const pieces: (string | BlockArgument)[] = [];
  for (let i = 0; json[`message${i}`] !== undefined; i++) {
    const args = (json[`args${i}`] ?? []) as BlockArgument[];
    if (i) pieces.push(" ");
    for (const piece of String(json[`message${i}`]).split(/(%%|%\d+)/)) {
      if (piece === "%%") pieces.push("%");
      else pieces.push(/^%\d/.test(piece) ? (args[Number(piece.slice(1)) - 1] ?? "") : piece);
    }
  }
  return pieces;
}
