// Marks that let a line run from the right however it is drawn: on the canvas, by the stage, and by other programs.
const [RIGHT_TO_LEFT, END] = ["\u2067", "\u2069"];

/** The first letter decides, as in the field that a text is written in. */
const BEGINS_RIGHT = /^\P{L}*[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/u;

export const runFromRight = (line: string): string =>
  line.startsWith(RIGHT_TO_LEFT) ? line : `${RIGHT_TO_LEFT}${line}${END}`;

/** What a text of the drawing holds, for what the user has written. */
export const markDirection = (text: string): string =>
  text
    .split("\n")
    .map((line) => (BEGINS_RIGHT.test(line) ? runFromRight(line) : line))
    .join("\n");

/** What the user has written. */
export const withoutMarks = (content: string): string => content.replaceAll(RIGHT_TO_LEFT, "").replaceAll(END, "");
