/** The categories of the palette, by how the names of their blocks begin. */
const categories = {
  motion: ["motion_"],
  looks: ["looks_"],
  sound: ["sound_"],
  event: ["event_"],
  control: ["control_"],
  sensing: ["sensing_"],
  operators: ["operator_"],
  data: ["data_"],
  procedures: ["procedures_", "argument_"],
};

export type Category = keyof typeof categories;

const categoryOfPrefix = new Map(
  Object.entries(categories).flatMap(([category, prefixes]) =>
    prefixes.map((prefix) => [prefix, category as Category] as const),
  ),
);

interface CountedBlock {
  readonly opcode: string;
  readonly shadow: boolean;
}

export interface BlockCount {
  total: number;
  /** Every category, in the order of the palette. */
  categories: Map<Category, number>;
  /** Those of which there are blocks, by id. */
  extensions: Map<string, number>;
}

/** Counts what the user has put there, not the values that come with it. Scripts that several clones share count once. */
export function countBlocks(scripts: Iterable<Record<string, CountedBlock>>): BlockCount {
  let total = 0;
  const byPrefix = new Map<string, number>();
  for (const blocks of new Set(scripts)) {
    for (const id in blocks) {
      const { opcode, shadow } = blocks[id]!;
      if (shadow) continue;
      total++;
      const prefix = opcode.slice(0, opcode.indexOf("_") + 1);
      byPrefix.set(prefix, (byPrefix.get(prefix) ?? 0) + 1);
    }
  }
  const counts = new Map(Object.keys(categories).map((category) => [category as Category, 0]));
  const extensions: [string, number][] = [];
  for (const [prefix, count] of byPrefix) {
    const category = categoryOfPrefix.get(prefix);
    if (category) counts.set(category, counts.get(category)! + count);
    else if (prefix) extensions.push([prefix.slice(0, -1), count]);
  }
  return {
    total,
    categories: counts,
    extensions: new Map(extensions.sort(([one], [other]) => (one < other ? -1 : 1))),
  };
}
