/**
 * Puts the XML elements of the data palette in the order that the settings ask for. arrangeData
 * cuts the elements in two where the lists begin, and both parts take the same path: blocks go to
 * the top if wanted, then reporters are split under two headings. The move must come first, as the
 * split looks for the first reporter in the order it leaves. The arrays returned are new, but the
 * elements are the given ones, and their gaps are changed in place.
 */
export interface Arrangement {
  /** The blocks stand above the variables. */
  moveReportersDown: boolean;
  /** Tells variables of one sprite by their ids; null leaves them among the others. */
  isLocal: ((id: string) => boolean) | null;
  forAllSprites: string;
  forThisSpriteOnly: string;
}

const NARROW = "8";
const WIDE = "24";

const isReporter = (element: Element): boolean => element.hasAttribute("id");
const isButton = (element: Element): boolean => element.localName === "button";
/**
 * Either the button or the first list block marks the border, so it is found also where the button
 * is missing.
 */
const beginsLists = (element: Element): boolean =>
  element.getAttribute("callbackkey") === "CREATE_LIST" || element.getAttribute("type") === "data_addtolist";

function label(text: string, { ownerDocument }: Element): Element {
  const element = ownerDocument.createElement("label");
  element.setAttribute("text", text);
  return element;
}

/**
 * Both halves keep their own order: [button, a, set, change] becomes [set, change, button, a],
 * with the wide gap below `change`.
 */
function blocksFirst(part: readonly Element[]): Element[] {
  const isMoved = (element: Element) => isReporter(element) || isButton(element);
  const blocks = part.filter((element) => !isMoved(element));
  blocks.at(-1)?.setAttribute("gap", WIDE);
  return [...blocks, ...part.filter(isMoved)];
}

/** Reporters below a heading; nothing when there are none. */
function group(text: string, reporters: readonly Element[]): Element[] {
  for (const reporter of reporters) reporter.setAttribute("gap", reporter === reporters.at(-1) ? WIDE : NARROW);
  return reporters.length ? [label(text, reporters[0]!), ...reporters] : [];
}

function arrangePart(part: readonly Element[], arrangement: Arrangement): Element[] {
  const { forAllSprites, forThisSpriteOnly, isLocal, moveReportersDown } = arrangement;
  const elements = moveReportersDown ? blocksFirst(part) : [...part];
  // What stands before the first reporter stays above the headings; other elements after it go
  // below both groups.
  const start = elements.findIndex(isReporter);
  if (!isLocal || start === -1) return elements;
  const reporters = elements.filter(isReporter);
  // The id is there, since having one is what makes an element a reporter here.
  const isOwn = (reporter: Element) => isLocal(reporter.getAttribute("id")!);
  return [
    ...elements.slice(0, start),
    ...group(
      forAllSprites,
      reporters.filter((reporter) => !isOwn(reporter)),
    ),
    ...group(forThisSpriteOnly, reporters.filter(isOwn)),
    ...elements.slice(start).filter((element) => !isReporter(element)),
  ];
}

/** The palette's variables and lists, each in the order that the user wants. */
export function arrangeData(elements: readonly Element[], arrangement: Arrangement) {
  // With no list element the border is the full length, so `lists` comes out empty instead of
  // losing the last element to slice(0, -1).
  const found = elements.findIndex(beginsLists);
  const border = found === -1 ? elements.length : found;
  return {
    variables: arrangePart(elements.slice(0, border), arrangement),
    lists: arrangePart(elements.slice(border), arrangement),
  };
}
