import { useState } from "react";
import { defineMessages, useIntl } from "react-intl";
import type { VirtualMachine } from "#runtime/vm.ts";
import { LibraryModal } from "../../components/libraries/library-modal/library-modal.tsx";
import { type ExtensionLibraryItem, extensionLibraryContent } from "../../lib/libraries/extensions/index.ts";

const messages = defineMessages({
  title: {
    id: "gui.extensionLibrary.chooseAnExtension",
    defaultMessage: "Choose an Extension",
    description: "Title of the extension library",
  },
});

/** Stands in the list though it loads nothing. */
const PROCEDURE_RETURNS = "procedures_enable_return";

interface Props {
  vm: VirtualMachine;
  onCategorySelected: (extensionId: string) => void;
  onEnableProcedureReturns: () => void;
  onRequestClose: () => void;
}

/** Adds the blocks of an extension that comes with the editor. */
export function ExtensionLibrary({ vm, onCategorySelected, onEnableProcedureReturns, onRequestClose }: Props) {
  const { extensionManager } = vm;
  const [items] = useState(() =>
    extensionLibraryContent
      .filter(
        ({ extensionId }) => extensionId === PROCEDURE_RETURNS || extensionManager.isBuiltinExtension(extensionId),
      )
      .map((item) => ({ ...item, rawURL: item.iconURL })),
  );
  const handleItemSelected = ({ extensionId }: ExtensionLibraryItem) => {
    if (extensionId === PROCEDURE_RETURNS) {
      onEnableProcedureReturns();
      onCategorySelected("myBlocks");
      return;
    }
    try {
      extensionManager.loadExtensionIdSync(extensionId);
      onCategorySelected(extensionId);
    } catch (error) {
      alert((error as Error).message);
    }
  };
  return (
    <LibraryModal
      data={items}
      filterable
      id="extensionLibrary"
      persistableKey="extensionId"
      title={useIntl().formatMessage(messages.title)}
      onItemSelected={handleItemSelected}
      onRequestClose={onRequestClose}
    />
  );
}
