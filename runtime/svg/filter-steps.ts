interface Step {
  /** Steps that it takes to work it out, itself included: browsers begin anew for each use of a result. */
  count: number;
}

const attribute = (attributes: string, name: string): string | undefined =>
  new RegExp(`\\s${name}\\s*=\\s*["']([^"']*)["']`).exec(attributes)?.[1];

/** Widening by a pixel takes as long as some ten elements. */
const ELEMENTS_PER_PIXEL = 10;
const WIDEST = 1000;

/** Follows the steps of one filter. A few lines can name results of results that take billions of them. */
export class FilterSteps {
  readonly #results = new Map<string, Step>();
  #before: Step = { count: 0 };
  #last: Step = { count: 0 };

  /** How many elements a step is worth. */
  add(name: string, attributes: string): number {
    const inputOf = (wanted: string): number => {
      const result = attribute(attributes, wanted);
      return (result === undefined ? this.#before : this.#results.get(result))?.count ?? 0;
    };
    if (name === "feMergeNode") {
      const count = inputOf("in");
      this.#last.count += count;
      return count;
    }
    this.#before = this.#last;
    const first = name === "feMerge" ? 0 : inputOf("in");
    this.#last = { count: 1 + first + (/\sin2\s*=/.test(attributes) ? inputOf("in2") : 0) };
    const result = attribute(attributes, "result");
    if (result !== undefined) this.#results.set(result, this.#last);
    const width =
      name === "feMorphology" ? Math.min(WIDEST, Number.parseFloat(attribute(attributes, "radius") ?? "0")) : 0;
    return this.#last.count + (width || 0) * ELEMENTS_PER_PIXEL;
  }
}
