/*
 * Turns each edit of the toolbox dialog into a fresh layout object. The layout passed in is never
 * mutated, so an edit takes effect only if the caller keeps the result. Changes inside a group go
 * through one helper that matches by id; an id that no group has changes nothing. Hidden lists and
 * groups both identify a block by its key, which is how showing a block again can also clear it
 * from every group.
 */
import type { ToolboxGroup, ToolboxLayout } from "../stored-settings.ts";
import { GROUP_BORDER, GROUP_COLOUR, hiddenBlocksOf, type ToolboxBlockEntry } from "./toolbox-layout.ts";

/** What the user does in the dialog. Each gives a new layout. */

const changeGroup = (
  layout: ToolboxLayout,
  id: string,
  change: (group: ToolboxGroup) => Partial<ToolboxGroup>,
): ToolboxLayout => ({
  ...layout,
  groups: layout.groups.map((group) => (group.id === id ? { ...group, ...change(group) } : group)),
});

/** Takes a block out of its category, or puts it back there and out of all groups. */
export function toggleBlockHidden(layout: ToolboxLayout, { categoryId, key }: ToolboxBlockEntry): ToolboxLayout {
  const hidden = hiddenBlocksOf(layout, categoryId);
  const wasHidden = hidden.includes(key);
  const keys = wasHidden ? hidden.filter((other) => other !== key) : [...hidden, key];
  const without = (group: ToolboxGroup) => ({ ...group, blocks: group.blocks.filter((block) => block.key !== key) });
  return {
    ...layout,
    hiddenBlocks: { ...layout.hiddenBlocks, [categoryId]: keys },
    groups: wasHidden ? layout.groups.map(without) : layout.groups,
  };
}

/**
 * The random tail separates groups made within the same millisecond. Edits and deletion match by
 * id alone, so a shared id would hit both groups.
 */
const newGroupId = (): string => `group-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 7)}`;

export function addGroup(layout: ToolboxLayout, name: string): ToolboxLayout {
  const group = { id: newGroupId(), name, colour: GROUP_COLOUR, secondaryColour: GROUP_BORDER, blocks: [] };
  // Switches the layout on, since applyToolboxLayout ignores the groups of one that is off.
  return { ...layout, enabled: true, groups: [...layout.groups, group] };
}

export const updateGroup = (layout: ToolboxLayout, id: string, change: Partial<ToolboxGroup>): ToolboxLayout =>
  changeGroup(layout, id, () => change);

export const deleteGroup = (layout: ToolboxLayout, id: string): ToolboxLayout => ({
  ...layout,
  groups: layout.groups.filter((group) => group.id !== id),
});

export const toggleBlockInGroup = (layout: ToolboxLayout, id: string, block: ToolboxBlockEntry): ToolboxLayout =>
  changeGroup(layout, id, ({ blocks }) => {
    const { categoryId, index, key, type } = block;
    const others = blocks.filter((other) => other.key !== key);
    // A shorter list means the block was there, and all its duplicates go at once.
    return { blocks: others.length < blocks.length ? others : [...blocks, { key, categoryId, type, index }] };
  });
