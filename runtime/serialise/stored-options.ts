import type { Comment } from "../model/comment.ts";
import type { Target } from "../model/target.ts";
import type { ProjectOptions } from "../options.ts";
import { newId } from "../util/ids.ts";
import { vmLog } from "../util/logger.ts";
import { isRecord } from "./stored.ts";

/** Ends the line of the comment in which the settings stand. */
export const optionsMark = " // _pqconfig_";
const explanation =
  "Configuration for this project\nYou can move, resize, and minimize this comment, but don't edit it by hand. " +
  "It keeps the settings that were stored with the project.";

const optionsLine = (comment: Comment): string | undefined =>
  comment.text.split("\n").find((line) => line.endsWith(optionsMark));

/** The stage's comment that holds the settings of the project. */
export const findOptionsComment = (stage: Target | undefined): Comment | undefined =>
  Object.values(stage?.comments ?? {}).find(optionsLine);

/** The settings stored in the project; an infinite clone limit stands in them as text. */
export function readStoredOptions(stage: Target | undefined): ProjectOptions | null {
  const comment = findOptionsComment(stage);
  const line = comment && optionsLine(comment);
  if (!line) return null;
  try {
    const options: unknown = JSON.parse(line.slice(0, -optionsMark.length), (_key, value) =>
      value === "Infinity" ? Number.POSITIVE_INFINITY : value,
    );
    if (isRecord(options)) return options;
  } catch (error) {
    vmLog.warn("the settings stored in the project cannot be read", error);
  }
  return null;
}

/** Writes the settings into the stage's comment, which is made when there is none. */
export function storeOptions(stage: Target, options: ProjectOptions): void {
  const line =
    JSON.stringify(options, (_key, value) => (value === Number.POSITIVE_INFINITY ? "Infinity" : value)) + optionsMark;
  const comment = findOptionsComment(stage);
  if (comment) {
    const old = optionsLine(comment);
    const lines = comment.text.split("\n").map((each) => (each === old ? line : each));
    stage.blocks.blocklyListen({
      type: "comment_change",
      commentId: comment.id,
      newContents: { text: lines.join("\n") },
    });
  } else {
    const text = `${explanation}\n${line}`;
    const box = { xy: { x: 50, y: 50 }, width: 350, height: 170 };
    stage.blocks.blocklyListen({ type: "comment_create", commentId: newId(), text, ...box });
  }
}
