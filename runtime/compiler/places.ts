/**
 * Writes into a script how it tells where it stands, so that the interpreter can go on from there. It does so at each
 * place where it gives up the turn, and only when it is asked: it is sent `WHERE` in place of a value.
 */
export class Places {
  /**
   * The blocks that it tells of, by number. Their ids stay out of the code: the language runs scripts of the same text
   * as one, which is many times faster.
   */
  private readonly numbers = new Map<string, number>();
  /** What the interpreter has to know besides: rounds of the loops around, values that are there already. */
  private readonly known: [blockId: string, code: string][] = [];

  get blocks(): string[] {
    return [...this.numbers.keys()];
  }

  /** @param frame What there is to know of the custom block that is written. */
  constructor(private readonly frame: string) {}

  /** Writes a piece; what becomes known in it is forgotten behind it. */
  within<Code>(write: () => Code): Code {
    const { length } = this.known;
    const code = write();
    this.known.length = length;
    return code;
  }

  know(blockId: string, code: string): void {
    this.known.push([blockId, code]);
  }

  at(blockId: string | undefined): string {
    if (blockId === undefined) return "null";
    const known = this.known.map(([id, code]) => `${this.numberOf(id)}: ${code}`);
    const members = ["blocks", `at: ${this.numberOf(blockId)}`, `known: { ${known.join(", ")} }`, this.frame];
    return `{ ${members.filter(Boolean).join(", ")} }`;
  }

  private numberOf(blockId: string): number {
    const { numbers } = this;
    if (!numbers.has(blockId)) numbers.set(blockId, numbers.size);
    return numbers.get(blockId)!;
  }
}
