/** One thing that the palette shows, as read from the toolbox text. */
export type PaletteEntry =
  | { kind: "category"; id: string; text: string; statusOf?: string }
  | { kind: "block"; element: Element; text: string }
  | { kind: "label"; text: string }
  | { kind: "button"; text: string; callbackKey: string; callbackData: string | null }
  | { kind: "gap"; size: number };

/** Makes the elements of a category whose content depends on the workspace. */
export type CategoryContent = (key: string) => Element[] | undefined;

const attribute = (element: Element, name: string): string | null =>
  element.getAttribute(name) ??
  [...element.attributes].find((found) => found.name.toLowerCase() === name)?.value ??
  null;

const gapOf = (element: Element): number | null => {
  const size = Number.parseFloat(attribute(element, "gap") ?? "");
  return Number.isFinite(size) ? size : null;
};

const isTag = (element: Element, tag: string): boolean => element.localName.toLowerCase() === tag;

/**
 * Reads the elements of a toolbox or of one category into the palette's entries.
 * Gaps stand as entries of their own; of several in a row the last one counts, as scripts expect.
 */
export function readContents(elements: Iterable<Element>, custom: CategoryContent): PaletteEntry[] {
  const entries: PaletteEntry[] = [];
  const add = (entry: PaletteEntry) => {
    if (entry.kind === "gap" && entries.at(-1)?.kind === "gap") entries.pop();
    entries.push(entry);
  };
  for (const element of elements) {
    const gap = gapOf(element);
    if (isTag(element, "category")) {
      const id = attribute(element, "id") ?? "";
      const status = attribute(element, "showstatusbutton") === "true";
      add({ kind: "category", id, text: attribute(element, "name") ?? "", statusOf: status ? id : undefined });
      const key = attribute(element, "custom");
      for (const entry of readContents((key && custom(key)) || element.children, custom)) add(entry);
      continue;
    }
    if (isTag(element, "sep")) {
      if (gap !== null) add({ kind: "gap", size: gap });
      continue;
    }
    if (isTag(element, "block")) {
      // The gap belongs to the place, not to the block.
      const text = new XMLSerializer().serializeToString(element).replace(/ gap="[^"]*"/, "");
      add({ kind: "block", element, text });
    } else if (isTag(element, "label")) {
      add({ kind: "label", text: attribute(element, "text") ?? "" });
    } else if (isTag(element, "button")) {
      const callbackKey = attribute(element, "callbackkey") ?? "";
      add({
        kind: "button",
        text: attribute(element, "text") ?? "",
        callbackKey,
        callbackData: attribute(element, "callbackdata"),
      });
    } else continue;
    if (gap !== null) add({ kind: "gap", size: gap });
  }
  return entries;
}
