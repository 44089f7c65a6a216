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

interface TextSize {
  /** Characters. */
  size: number;
  lineCount: number;
}

/** A part of the project as a text. The text is made when somebody reads it. */
export interface VirtualFile extends FileHead, Readonly<TextSize> {
  readonly content: string;
}

/** `measure` tells the size of a text that would be long to write. */
export function virtualFile(head: FileHead, write: () => string, measure?: () => TextSize | null): VirtualFile {
  let content: string | undefined;
  let measured: TextSize | undefined;
  const sized = (file: VirtualFile): TextSize =>
    (measured ??= measure?.() ?? { size: file.content.length, lineCount: countVirtualLines(file.content) });
  return {
    ...head,
    get content() {
      content ??= write().trimEnd();
      return content;
    },
    get size() {
      return sized(this).size;
    },
    get lineCount() {
      return sized(this).lineCount;
    },
  };
}
