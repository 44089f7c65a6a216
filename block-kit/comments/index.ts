/*
 * Hooks the comment classes and helpers into the kit and into Blockly's registry and prototypes.
 * Blocks and workspaces keep no comment list of their own here: the installed members ask
 * commentOf and commentsOf on every call. Flushing events also ends typing first.
 */
import * as Blockly from "blockly/core";
import { kit } from "../kit.ts";
import { BlockComment, commentOf, setCommentText } from "./block-comment.ts";
import { commentsOf, finishTyping, WorkspaceComment } from "./comment.ts";
import { TOP_BAR_HEIGHT } from "./comment-view.ts";
import { makeRoomForScripts } from "./room.ts";

declare module "../kit.ts" {
  interface Kit {
    /** Measures of everything that hangs in the bubble layer. */
    ZorbelBubble: { TOP_BAR_HEIGHT: number };
    makeRoomForScripts: typeof makeRoomForScripts;
  }
}

export function installComments(): void {
  kit.WorkspaceComment = WorkspaceComment;
  kit.ZorbelBubble = { TOP_BAR_HEIGHT };
  kit.makeRoomForScripts = makeRoomForScripts;

  const icon = Blockly.icons.IconType.COMMENT.toString();
  // The last argument permits replacing an icon already registered under this name; without it the
  // registry throws on a duplicate.
  Blockly.registry.register(Blockly.registry.Type.ICON, icon, BlockComment as never, true);
  const block = Blockly.Block.prototype as unknown as Record<string, unknown>;
  block.setCommentText = setCommentText;
  for (const prototype of [block, kit.BlockSvg.prototype]) {
    // There is a getter but no setter, so assigning to `comment` throws in strict code.
    Object.defineProperty(prototype, "comment", {
      configurable: true,
      get(this: Blockly.Block) {
        return commentOf(this);
      },
    });
  }

  const workspace = Blockly.Workspace.prototype as unknown as Record<string, unknown>;
  const find = {
    getTopComments(this: Blockly.Workspace) {
      // A fresh array, so callers may change it without touching the map behind it.
      return [...commentsOf(this).values()];
    },
    getCommentById(this: Blockly.Workspace, id: string) {
      return commentsOf(this).get(id) ?? null;
    },
  };
  Object.assign(workspace, find);
  Object.assign(Blockly.WorkspaceSvg.prototype, find);

  // A save must hold what stands in an open comment.
  const flush = kit.Events.flush;
  kit.Events.flush = () => {
    finishTyping();
    flush.call(kit.Events);
  };
}
