import type { Costume } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import { isSameScript, type ScriptSection, splitScriptSections } from "./sections.ts";
import type { VirtualFile } from "./virtual-file.ts";

type Code = Pick<ScriptSection, "code">;

/** The user may move a script and still says the same. */
const withoutPlace = ({ code }: Code): Code => ({ code: code.replace(/\$xy: \{[^}]*\}(, )?/, "") });

/** What a model knows of the project's texts: it has read or written them like this. */
export class SeenFiles {
  readonly #scripts = new WeakMap<Target, Map<string, Code>>();
  readonly #pictures = new WeakMap<Costume, string>();
  /** The lines that were read last, one piece after another. */
  #read = { content: "", first: 0, last: 0 };

  noteScript(target: Target, script: Pick<ScriptSection, "code" | "scriptId">): void {
    const known = this.#scripts.get(target) ?? new Map<string, Code>();
    this.#scripts.set(target, known.set(script.scriptId, withoutPlace(script)));
  }

  notePicture(costume: Costume): void {
    this.#pictures.set(costume, costume.assetId);
  }

  /** Lines of a file have been read. Scripts count when they were read whole. */
  noteLines({ content, costume, target }: VirtualFile, first: number, last: number): void {
    if (costume) this.notePicture(costume);
    else if (target) {
      const { content: former, first: start, last: end } = this.#read;
      // Long files are read in pieces, which begin and end within scripts.
      if (former === content && first >= start && first <= end + 1) [first, last] = [start, Math.max(last, end)];
      this.#read = { content, first, last };
      for (const section of splitScriptSections(content)) {
        const end = section.codeLine + section.code.split("\n").length - 1;
        if (section.markerLine >= first && end <= last) this.noteScript(target, section);
      }
    }
  }

  /** Scripts that a new text for the whole file would delete or replace, though they have not been read as they are. */
  unseenIn(file: VirtualFile, text: string): ScriptSection[] {
    const next = new Map(splitScriptSections(text).map((section) => [section.scriptId, section]));
    const known = file.target && this.#scripts.get(file.target);
    return splitScriptSections(file.content).filter(
      (section) =>
        !isSameScript(section, next.get(section.scriptId)) &&
        !isSameScript(withoutPlace(section), known?.get(section.scriptId)),
    );
  }

  /** Somebody else has drawn on it. */
  hasOtherPicture(costume: Costume): boolean {
    const known = this.#pictures.get(costume);
    return known !== undefined && known !== costume.assetId;
  }
}
