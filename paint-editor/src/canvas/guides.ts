/** Keeps an item, with all that it holds, out of selecting, hit tests and the costume. */
export function markAsGuide(item: paper.Item): void {
  item.locked = true;
  item.guide = true;
  for (const child of item.children ?? []) markAsGuide(child);
}
