import type { VirtualMachine } from "#runtime/vm.ts";
import { describeImportFailure } from "../../lib/libraries/extensions/failure-texts.ts";
import { importAsText } from "../../lib/libraries/extensions/import-extensions.ts";
import type { NormalizedExtensionItem } from "../../lib/libraries/extensions/listing.ts";
import { findVantleExtension } from "../../lib/libraries/extensions/vantle.ts";
import { guiLog } from "../../lib/log.ts";
import {
  openCustomExtensionModal,
  openExtensionImportMethodModal,
  type SelectedExtension,
  setSelectedExtension,
  setSelectedExtensions,
} from "../../reducers/modals.ts";
import type { AppStore } from "../../reducers/store.ts";

export interface Surroundings {
  store: AppStore;
  vm: VirtualMachine;
  onCategorySelected: (extensionId: string) => void;
  onEnableProcedureReturns: () => void;
}

/** Lets the user decide how the extension is imported. */
function askForMethod({ dispatch }: AppStore, extension: SelectedExtension): void {
  dispatch(setSelectedExtensions([]));
  dispatch(setSelectedExtension(extension));
  dispatch(openExtensionImportMethodModal());
}

/** Does what the card of an extension promises. The library has closed by then, so failures show as alerts. */
export async function chooseExtension(item: NormalizedExtensionItem, surroundings: Surroundings): Promise<void> {
  const { onCategorySelected, onEnableProcedureReturns, store, vm } = surroundings;
  const { extensionManager } = vm;
  const { extensionId, extensionURL, vantleId } = item;
  if (item.isCustomLoad) {
    store.dispatch(openCustomExtensionModal());
    return;
  }
  if (item.isSpecialAction) {
    onEnableProcedureReturns();
    return;
  }
  try {
    if (vantleId) {
      askForMethod(store, await findVantleExtension(vantleId));
    } else if (extensionURL && URL.canParse(extensionURL)) {
      askForMethod(store, { extensionId, extensionURL });
    } else {
      if (!extensionManager.isExtensionLoaded(extensionId)) {
        await (extensionURL
          ? importAsText(extensionURL, extensionManager)
          : extensionManager.loadExtensionURL(extensionId));
      }
      onCategorySelected(extensionId);
    }
  } catch (error) {
    guiLog.error(`The extension ${extensionId} could not be loaded:`, error);
    alert(describeImportFailure(error));
  }
}
