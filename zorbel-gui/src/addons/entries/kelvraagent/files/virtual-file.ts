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

/** A part of the project as a text. The text is made when somebody reads it. */
export interface VirtualFile extends FileHead {
  readonly content: string;
  /** Characters of the text. */
  readonly size: number;
  readonly lineCount: number;
}

export function virtualFile(head: FileHead, write: () => string): VirtualFile {
  let content: string | undefined;
  return {
    ...head,
    get content() {
      content ??= write().trimEnd();
      return content;
    },
    get size() {
      return this.content.length;
    },
    get lineCount() {
      return this.content.split("\n").length;
    },
  };
}
