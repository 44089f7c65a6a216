/*
 * Collects the wording of the palette dialog as descriptors for react-intl. Components pick an
 * entry by its property name and hand it to FormattedMessage or formatMessage, which look for a
 * translation under the id and fall back on defaultMessage. The descriptions are for translators
 * and do not appear in the dialog. Names in braces are placeholders that the caller has to fill.
 */
import type { MessageDescriptor } from "react-intl";

/**
 * With satisfies, each entry is checked as a descriptor while the exact property names stay known,
 * so a misspelt name fails to compile; a plain Record annotation would let it through.
 * Placeholders tie an entry to its caller: importFailed needs a value called error, and
 * editingGroup one called name, so that a group "Loops" reads "Editing: Loops". Rename one and the
 * caller and the translations must follow. The text of addGroup is used twice, on a button and as
 * the spoken label of the "+" chip, so it must make sense by itself.
 */
export const messages = {
  importFailed: {
    id: "pq.toolboxLayoutModal.importFailed",
    defaultMessage: "Failed to import toolbox layout: {error}",
    description: "Alert",
  },
  title: {
    id: "pq.toolboxLayoutModal.title",
    defaultMessage: "Customize Toolbox",
    description: "Title of the dialog in which the block palette is arranged",
  },
  enable: {
    id: "pq.toolboxLayoutModal.enable",
    defaultMessage: "Enable custom toolbox",
    description: "Switches the user's own arrangement on and off",
  },
  importConfig: {
    id: "pq.toolboxLayoutModal.importConfig",
    defaultMessage: "Import",
    description: "Button that takes the arrangement from a file",
  },
  importConfigLabel: {
    id: "pq.toolboxLayoutModal.importConfigLabel",
    defaultMessage: "Import toolbox layout configuration",
    description: "The same, for screen readers",
  },
  exportConfig: {
    id: "pq.toolboxLayoutModal.exportConfig",
    defaultMessage: "Export",
    description: "Button that saves the arrangement in a file",
  },
  reset: {
    id: "pq.toolboxLayoutModal.reset",
    defaultMessage: "Reset",
    description: "Button that goes back to the ordinary palette",
  },
  hint: {
    id: "pq.toolboxLayoutModal.hint",
    defaultMessage:
      "Uncheck blocks to remove them from their default category, then add removed blocks to your own groups. Changes apply immediately.",
    description: "How the dialog is used",
  },
  defaultCategories: {
    id: "pq.toolboxLayoutModal.defaultCategories",
    defaultMessage: "Default Categories",
    description: "Heading of the list of all blocks",
  },
  customGroups: {
    id: "pq.toolboxLayoutModal.customGroups",
    defaultMessage: "Custom Groups",
    description: "Heading of the user's own categories",
  },
  addGroup: {
    id: "pq.toolboxLayoutModal.addGroup",
    defaultMessage: "Add Group",
    description: "Button that makes a category of one's own",
  },
  newGroupName: {
    id: "pq.toolboxLayoutModal.newGroupName",
    defaultMessage: "Custom Group",
    description: "Name of a new category",
  },
  groupName: {
    id: "pq.toolboxLayoutModal.groupName",
    defaultMessage: "Name",
    description: "Label of the field for a category's name, for screen readers",
  },
  groupColour: {
    id: "pq.toolboxLayoutModal.groupColour",
    defaultMessage: "Color",
    description: "Label of the field for a category's colour, for screen readers",
  },
  editingGroup: {
    id: "pq.toolboxLayoutModal.editingGroup",
    defaultMessage: "Editing: {name}",
    description: "Names the category whose blocks are shown",
  },
  deleteGroup: {
    id: "pq.toolboxLayoutModal.deleteGroup",
    defaultMessage: "Delete",
    description: "Button that deletes the shown category",
  },
  addedBlocks: {
    id: "pq.toolboxLayoutModal.addedBlocks",
    defaultMessage: "Added blocks",
    description: "Heading of the blocks that are in the category",
  },
  noSelectedGroupBlocks: {
    id: "pq.toolboxLayoutModal.noSelectedGroupBlocks",
    defaultMessage: "No blocks in this group yet.",
    description: "Stands in place of the list",
  },
  availableBlocks: {
    id: "pq.toolboxLayoutModal.availableBlocks",
    defaultMessage: "Available blocks",
    description: "Heading of the blocks that can be added to the category",
  },
  noAvailableBlocks: {
    id: "pq.toolboxLayoutModal.noAvailableBlocks",
    defaultMessage: "No more blocks available.",
    description: "Stands in place of the list",
  },
  noGroups: {
    id: "pq.toolboxLayoutModal.noGroups",
    defaultMessage: "Create a group to start organizing blocks.",
    description: "There is no category of one's own yet",
  },
} satisfies Record<string, MessageDescriptor>;
