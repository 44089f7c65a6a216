import type { Costume } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";

interface FileHead {
  path: string;
  aliases?: string[];
  kind: "target" | "costume" | "doc";
  writable: boolean;
  targetId?: string;
  targetName?: string;
  isStage?: boolean;
  description: string;
  target?: Target;
  costume?: Costume;
  costumeIndex?: number;
  costumeName?: string;
  dataFormat?: string;
}

const countVirtualLines = (text: string): number => text.split("\n").length;

/** A text without the bytes of its photo, which are far too many to write them for any other purpose than reading. */
export interface Outline {
  text: string;
  /** How many characters were left out. */
  omitted: number;
}

/** A part of the project as a text. The text is made when somebody reads it. */
export interface VirtualFile extends FileHead {
  readonly content: string;
  /** The same, or as much of it as is worth looking through. */
  readonly outline: string;
  /** Characters of the whole text. */
  readonly size: number;
  readonly lineCount: number;
}

export function virtualFile(head: FileHead, write: () => string, sketch?: () => Outline | null): VirtualFile {
  let content: string | undefined;
  let known: Outline | undefined;
  const outlineOf = (file: VirtualFile): Outline => (known ??= sketch?.() ?? { text: file.content, omitted: 0 });
  return {
    ...head,
    get content() {
      content ??= write().trimEnd();
      return content;
    },
    get outline() {
      return outlineOf(this).text;
    },
    get size() {
      const { omitted, text } = outlineOf(this);
      return text.length + omitted;
    },
    get lineCount() {
      return countVirtualLines(outlineOf(this).text);
    },
  };
}
