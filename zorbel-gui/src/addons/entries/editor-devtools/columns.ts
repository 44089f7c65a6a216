/** A script with its comments, in workspace units; `x` grows from the side where scripts begin. */
export interface Script {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Scripts whose beginnings are closer than this stand in one column. */
const NEAR = 256;
/** Where the first script goes. */
const START = { x: 48, y: 64 };
const BETWEEN_COLUMNS = 96;
const BETWEEN_SCRIPTS = 72;
/** What is kept free for a script that is to grow. */
const ROOM = { beside: 380, below: 480 };

/** Puts scripts into the columns in which they roughly stand, and those and the scripts in them into their order. */
export function columnsOf<Item extends Script>(scripts: readonly Item[]): Item[][] {
  const columns: { x: number; scripts: Item[] }[] = [];
  for (const script of scripts) {
    const distance = ({ x }: { x: number }) => Math.abs(x - script.x);
    const [column] = columns
      .filter((each) => distance(each) < NEAR)
      .sort((one, other) => distance(one) - distance(other));
    if (column) {
      column.scripts.push(script);
      column.x += (script.x - column.x) / column.scripts.length;
    } else columns.push({ x: script.x, scripts: [script] });
  }
  return columns
    .sort((one, other) => one.x - other.x)
    .map((column) => column.scripts.sort((one, other) => one.y - other.y));
}

/** Where the scripts go, each below the one before. The chosen one gets room to grow. */
export function placesIn<Item extends Script>(
  columns: readonly (readonly Item[])[],
  chosen?: Item,
): { script: Item; x: number; y: number }[] {
  let { x } = START;
  return columns.flatMap((column) => {
    let { y } = START;
    const places = column.map((script) => {
      const place = { script, x, y };
      y += script.height + (script === chosen ? ROOM.below : BETWEEN_SCRIPTS);
      return place;
    });
    const widths = column.map((script) => script.width + (script === chosen ? ROOM.beside : 0));
    x += Math.max(...widths) + BETWEEN_COLUMNS;
    return places;
  });
}
