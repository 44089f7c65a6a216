import type { MessageDescriptor } from "react-intl";

/** Texts that distant parts of the editor share. */
export const sharedMessages = {
  backdrop: {
    id: "gui.sharedMessages.backdrop",
    defaultMessage: "backdrop{index}",
    description: "Name of a new backdrop",
  },
  costume: {
    id: "gui.sharedMessages.costume",
    defaultMessage: "costume{index}",
    description: "Name of a new costume",
  },
  sprite: {
    id: "gui.sharedMessages.sprite",
    defaultMessage: "Sprite{index}",
    description: "Name of the default project's sprite",
  },
  replaceProjectWarning: {
    id: "gui.sharedMessages.replaceProjectWarning",
    defaultMessage: "Replace contents of the current project?",
    description: "Question before another project takes the place of the open one",
  },
  loadFromComputerTitle: {
    id: "gui.sharedMessages.loadFromComputerTitle",
    defaultMessage: "Load from your computer",
    description: "Command that opens a project file",
  },
  importError: {
    id: "pq.alerts.importError",
    defaultMessage: "Could not import:",
    description: "Names of files follow",
  },
  restorePointError: {
    id: "pq.alerts.restorePointError",
    defaultMessage: "Could not create restore point",
    description: "Shown for a moment, or as the reason why another version of the project is not opened",
  },
  otherProject: {
    id: "pq.git.told.otherProject",
    defaultMessage: "Another project was opened meanwhile",
    description: "Why something did not work in the git window, or why the agent has stopped",
  },
} satisfies Record<string, MessageDescriptor>;
