import { defineMessages } from "react-intl";

/** What buttons with nothing but a picture are called. */
export const buttonLabels = defineMessages({
  clear: { id: "pq.library.clearFilter", defaultMessage: "Clear", description: "Empties the search field" },
  close: { id: "pq.gui.close", defaultMessage: "Close", description: "Button with a cross" },
  delete: { id: "pq.gui.delete", defaultMessage: "Delete", description: "Button with a waste-paper basket" },
  export: { id: "pq.gui.export", defaultMessage: "Export", description: "Button that saves something to a file" },
});
