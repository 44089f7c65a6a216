interface Move {
  from: number;
  to: number;
}

/** The fewest single moves that lead from one order of the same things to another. */
export function movesBetween<Item>(before: readonly Item[], after: readonly Item[]): Move[] {
  const staying = longestCommonOrder(before, after);
  const list = before.slice();
  const moves: Move[] = [];
  for (const [place, item] of after.entries()) {
    if (staying.has(item)) continue;
    const from = list.indexOf(item);
    const previous = place === 0 ? -1 : list.indexOf(after[place - 1]!);
    const to = from <= previous ? previous : previous + 1;
    if (from === to) continue;
    list.splice(to, 0, ...list.splice(from, 1));
    moves.push({ from, to });
  }
  return moves;
}

/** As many things as possible that stand in the same order in both lists. */
function longestCommonOrder<Item>(before: readonly Item[], after: readonly Item[]): Set<Item> {
  const places = new Map(before.map((item, place) => [item, place]));
  /** For each length the row that ends earliest in `before`. */
  const ends: { place: number; item: Item; previous?: (typeof ends)[number] }[] = [];
  for (const item of after) {
    const place = places.get(item)!;
    // From the end, where most things belong.
    let length = ends.length;
    while (length > 0 && ends[length - 1]!.place > place) length--;
    ends[length] = { place, item, previous: ends[length - 1] };
  }
  const found = new Set<Item>();
  for (let end = ends.at(-1); end; end = end.previous) found.add(end.item);
  return found;
}
