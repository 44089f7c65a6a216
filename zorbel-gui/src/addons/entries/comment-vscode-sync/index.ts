/*
 * Puts a button on comments that sends their text to an outside editor through the debug service's
 * socket, and writes edits that come back into the same comment. A random id is the link between
 * both sides: it is made when a comment first gets its button, sent along on a click, and looked
 * up again when an update arrives. Ids and the record of opened comments outlive the buttons,
 * which come and go as sprites are switched. Connection events only refresh how the buttons look.
 */
import codeIcon from "lucide-static/icons/code.svg?raw";
import type { WorkspaceComment } from "#block-kit/comments/comment.ts";
import type { ExtensionDebugService } from "#runtime/debug/extension-debug.ts";
import { element } from "#runtime/util/element.ts";
import { greyIcon } from "#widgets/icons/icon.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { addToComments } from "../../shared/add-to-comments.ts";
import style from "./userstyle.css?inline";

/** What the outside editor gets, and what comes back from it. */
interface CommentSyncMessage {
  type: "comment";
  action: "open" | "update" | "sync";
  /** By which both sides know the comment. */
  commentId: string;
  content: string;
  targetId?: string | null;
  targetName?: string;
  timestamp?: number;
}

const LOG = "[CommentVSCodeSync]";

type Service = Pick<ExtensionDebugService, "isConnected" | "ws">;
/**
 * Looked up anew at each use, so the service may appear after this script has started; until then
 * isConnected gives false.
 */
const findService = () => (globalThis as { ZorbelExtensionDebug?: Service }).ZorbelExtensionDebug;
const isConnected = () => findService()?.isConnected() ?? false;

/**
 * Nine random digits in base 36, each from 0 to z, after a fixed prefix.
 */
const makeSyncId = (): string =>
  `comment_${Array.from({ length: 9 }, () => Math.floor(Math.random() * 36).toString(36)).join("")}`;

async function userscript({ addon: { tab }, console, msg }: AddonPublicAPI): Promise<void> {
  const { vm } = tab.traps;
  /** By the ids that comments have in the project, so that they stay the same when another sprite was shown meanwhile. */
  const syncIds = new Map<string, string>();
  // Ids stay in here after a disconnection, so a comment counts as synced again as soon as the
  // connection is back.
  const opened = new Set<string>();
  const buttons = new Map<HTMLButtonElement, WorkspaceComment>();

  const showStateOf = (button: HTMLButtonElement, { id }: WorkspaceComment) => {
    const isOff = !isConnected();
    const isSynced = opened.has(id);
    button.classList.toggle("za-comment-vscode-disabled", isOff);
    button.classList.toggle("za-comment-vscode-synced", isSynced);
    // Being disconnected comes first: an opened comment without a connection gets the title
    // "not-connected", though it keeps its synced class.
    button.title = msg(isOff ? "not-connected" : isSynced ? "synced-tooltip" : "sync-tooltip");
  };
  const showState = () => {
    for (const [button, comment] of buttons) showStateOf(button, comment);
  };

  const open = (comment: WorkspaceComment) => {
    const { id } = comment;
    if (!isConnected()) {
      console.warn(LOG, "Not connected to server");
      alert(msg("not-connected"));
      return;
    }
    const { editingTarget: target } = vm;
    // Ends typing that is still going on before the text is read for the message.
    comment.finishTyping();
    const message: CommentSyncMessage = {
      type: "comment",
      action: "open",
      commentId: syncIds.get(id)!,
      content: comment.getText(),
      targetId: target?.id ?? null,
      targetName: target?.getName() ?? "unknown",
      timestamp: Date.now(),
    };
    // The connection can fail between the check above and this call. The user is told then, and
    // the comment is not marked as opened.
    try {
      findService()!.ws!.send(JSON.stringify(message));
    } catch (error) {
      console.error(LOG, "Failed to send message", error);
      alert(msg("send-failed"));
      return;
    }
    opened.add(id);
    showState();
    console.log(LOG, "Sent open message for comment:", message.commentId);
  };

  /** Writes what comes back into that very comment, also while another sprite is shown. */
  const update = ({ detail }: CustomEvent<CommentSyncMessage>) => {
    if (detail.type !== "comment" || detail.action !== "update") return;
    // The map leads from project ids to sync ids, so the way back is a search through its keys.
    const id = [...syncIds.keys()].find((known) => syncIds.get(known) === detail.commentId);
    // Clones are passed over, so the text goes to the sprite itself.
    const target = vm.runtime.targets.find(({ comments, isOriginal }) => isOriginal && id && comments[id]);
    if (!id || !target) return;
    // As the browser's text fields have it, whatever system the other editor runs on.
    const text = String(detail.content).replaceAll("\r\n", "\n");
    // This is a comment object only if its sprite is being edited and the workspace has it.
    // Otherwise the change goes straight to the sprite's stored blocks, as the same kind of event
    // that an edit would cause.
    const comment = target === vm.editingTarget && tab.traps.getWorkspace()?.getCommentById(id);
    if (comment) {
      comment.finishTyping();
      comment.setText(text);
    } else target.blocks.blocklyListen({ type: "comment_change", commentId: id, newContents: { text } });
    console.log(LOG, "Updated comment content from VSCode:", detail.commentId);
  };

  await addToComments(tab, (comment, { textarea }) => {
    // A comment that is drawn again keeps its id, so that answers to an earlier message still find
    // it.
    if (!syncIds.has(comment.id)) syncIds.set(comment.id, makeSyncId());
    const button = element("button", "za-comment-vscode-btn");
    const image = element("img", "za-comment-vscode-icon");
    Object.assign(image, { alt: "VSCode", src: greyIcon(codeIcon) });
    button.type = "button";
    button.append(image);
    button.addEventListener("click", () => open(comment));
    textarea.parentElement!.append(button);
    buttons.set(button, comment);
    showStateOf(button, comment);
    // Takes away what belongs to this drawing of the comment and leaves its sync id alone.
    return () => {
      button.remove();
      buttons.delete(button);
    };
  });
  // The signal ends both listeners when the addon is switched off, so later updates from outside
  // are not written.
  tab.whileEnabled((signal) => {
    window.addEventListener("extensionDebugStatus", showState, { signal });
    window.addEventListener("commentSyncUpdate", update as (event: Event) => void, { signal });
  });
}

export const resources: AddonResources = { "userscript.js": userscript, "userstyle.css": style };
