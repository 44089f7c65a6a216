/**
 * Takes an item out of the drawing, and with it the groups and compound paths that show nothing any more. They would still
 * count when everything is selected.
 */
export function removeItem(item: paper.Item): void {
  const { parent } = item;
  item.remove();
  if (parent?.parent && parent.children.every((child) => child.clipMask)) removeItem(parent);
}
