/*
 * Formats the few block texts that the editor supplies in its own language. CodeArea copies the
 * result into the kit's messages, over those of the same key, before it makes the workspace.
 */
import type { IntlShape, MessageDescriptor } from "react-intl";

/**
 * The keys go to the kit unchanged. A translation has to keep {v}: "return {v}" becomes "return
 * %1", and without it the block would have no place for its value.
 */
const messages = {
  PROCEDURES_RETURN: {
    id: "pq.blocks.PROCEDURES_RETURN",
    defaultMessage: "return {v}",
    description: "Block that ends a custom block and gives its value",
  },
  PROCEDURES_TO_REPORTER: {
    id: "pq.blocks.PROCEDURES_TO_REPORTER",
    defaultMessage: "Change To Reporter",
    description: "Menu entry that makes a custom block round, so that it gives a value",
  },
  PROCEDURES_TO_STATEMENT: {
    id: "pq.blocks.PROCEDURES_TO_STATEMENT",
    defaultMessage: "Change To Statement",
    description: "Menu entry that makes a custom block one that stands in a script again",
  },
  PROCEDURES_DOCS: {
    id: "pq.blocks.PROCEDURES_DOCS",
    defaultMessage: "How to use return",
    description: "Button above the return block",
  },
} satisfies Record<string, MessageDescriptor>;

/** Texts of the block kit that come with the editor's. */
export const kitTexts = (intl: IntlShape): Record<string, string> =>
  Object.fromEntries(
    // "%1" is the kit's place for a block's first slot.
    Object.entries(messages).map(([key, message]) => [
      key,
      intl.formatMessage(message as MessageDescriptor, { v: "%1" }),
    ]),
  );
