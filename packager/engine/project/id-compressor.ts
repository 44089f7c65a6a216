/** Characters that need no escaping in a page, in JSON and in a template. */
const alphabet = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ!#%()*+,-./:;=?@[]^_`{|}~";

function idOf(number: number): string {
  let id = "";
  for (let rest = number + 1; rest > 0; rest = Math.floor((rest - 1) / alphabet.length)) {
    id = alphabet[(rest - 1) % alphabet.length] + id;
  }
  return id;
}

/** Gives ids that are used often the shortest new ones. */
export class IdCompressor {
  private readonly uses = new Map<string, number>();
  private readonly newIds = new Map<string, string>();

  /** Once for every place where the id stands. */
  addReference(id: string): void {
    this.uses.set(id, (this.uses.get(id) ?? 0) + 1);
  }

  generateNewIds(): void {
    // Those with as many uses keep their order, so that one project always gives one result.
    const byUse = [...this.uses].sort(([, a], [, b]) => b - a);
    byUse.forEach(([id], i) => {
      this.newIds.set(id, idOf(i));
    });
  }

  getNewId(id: string): string {
    return this.newIds.get(id)!;
  }
}
