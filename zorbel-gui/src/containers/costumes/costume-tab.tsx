/*
 * Shows the costumes or backdrops of the edited target as a list with a menu for adding more, and
 * the paint editor beside it. The target itself is read from the VM at each render; the store
 * serves to trigger those renders. The selection is kept as a costume object rather than an index,
 * so it survives sorting, and is turned into an index for the list and the editor. Handlers,
 * entries and the editor element keep their identity between renders, which lets the memoised
 * panel skip needless work.
 */
import addBackdropSvg from "lucide-static/icons/image-plus.svg?raw";
import { memo, useLayoutEffect, useMemo, useRef, useState } from "react";
import { defineMessages, useIntl } from "react-intl";
import type { Costume } from "#runtime/model/records.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { whiteIcon } from "#widgets/icons/index.ts";
import { LoadedArea } from "#widgets/on-demand/loaded-area.tsx";
import { addIcons } from "../../components/assets/add-menu/icons.ts";
import { AssetPanel } from "../../components/assets/asset-panel/asset-panel.tsx";
import { useSameItems } from "../../components/assets/asset-rows/use-same-items.ts";
import { ErrorBoundaryHOC } from "../../components/gui/error-boundary/error-boundary-hoc.tsx";
import { addedByOthers } from "../../lib/added-by-others.ts";
import type { AddEntry } from "../../lib/editor-hooks/menus.ts";
import { sharedMessages } from "../../lib/shared-messages.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { IMAGE_FILES } from "../../lib/uploads/costume-upload.ts";
import { openBackdropLibrary, openCostumeLibrary } from "../../reducers/modals.ts";
import type { Drop } from "../drag/sortable-hoc.tsx";
import addCostumeSvg from "./add-costume.svg?raw";
import { createCostumeActions } from "./costume-actions.ts";

const messages = defineMessages({
  uploadBackdrop: {
    id: "gui.costumeTab.addFileBackdrop",
    defaultMessage: "Upload Backdrop",
    description: "Adds backdrops from files",
  },
  uploadCostume: {
    id: "gui.costumeTab.addFileCostume",
    defaultMessage: "Upload Costume",
    description: "Adds costumes from files",
  },
  surprise: {
    id: "gui.costumeTab.addSurpriseCostume",
    defaultMessage: "Surprise",
    description: "Adds any costume or backdrop of the library",
  },
  paint: {
    id: "gui.costumeTab.addBlankCostume",
    defaultMessage: "Paint",
    description: "Adds an empty costume or backdrop",
  },
  backdropLibrary: {
    id: "gui.costumeTab.addBackdropFromLibrary",
    defaultMessage: "Choose a Backdrop",
    description: "Opens the backdrop library",
  },
  costumeLibrary: {
    id: "gui.costumeTab.addCostumeFromLibrary",
    defaultMessage: "Choose a Costume",
    description: "Opens the costume library",
  },
});

/**
 * Built once for the module, so the panel gets the same icon at every render.
 */
const icons = { addBackdrop: whiteIcon(addBackdropSvg), addCostume: whiteIcon(addCostumeSvg) };

/**
 * The dynamic import defers loading the paint editor until it is asked for. As a module constant
 * it is also the same `load` function at every render.
 */
const paintEditor = async () => (await import("./paint-editor-wrapper.tsx")).PaintEditorWrapper;

/** Width and height in units of the stage. */
export function formatCostumeDetails(size: [number, number], bitmapResolution = 1): string {
  // The default covers a missing resolution and `|| 1` covers 0, which would divide by zero. Sides
  // are rounded up: [101, 60] at resolution 2 gives 50.5 and 30, shown as "51 x 30".
  return size.map((side) => Math.ceil(side / (bitmapResolution || 1))).join(" x ");
}

const listItem = (costume: Costume) => ({
  name: costume.name,
  asset: costume.asset,
  details: costume.size && formatCostumeDetails(costume.size, costume.bitmapResolution),
  dragPayload: costume,
});

/** While one project makes room for another there is no sprite. */
const noCostumes: Costume[] = [];

/**
 * The selected costume. Another sprite begins with the one that it wears, and a new costume that it puts on is selected.
 * Otherwise the choice stays, also while somebody else in a room sorts, adds and deletes costumes.
 */
function useSelection(vm: VirtualMachine) {
  // The result is not used: this subscribes the component to the entry of the edited sprite, or of
  // the stage when no sprite matches. What follows reads the VM afresh.
  useEditorState(({ zorbelGui: { targets } }) => targets.sprites[targets.editingTarget ?? ""] ?? targets.stage);
  const target = vm.editingTarget;
  // The fallback has to be one shared array. A new `[]` at each render would differ from the
  // stored list every time, and the state update below would repeat without end.
  const costumes = target?.getCostumes() ?? noCostumes;
  const worn = target?.getCurrentCostume();
  const [selection, setSelection] = useState(() => ({ target, costumes, costume: worn }));
  // Setting state while rendering makes React start this render over before anything is shown, so
  // no frame has the old selection with the new list. It settles because the new state holds the
  // very target and list compared here.
  if (selection.target !== target || selection.costumes !== costumes) {
    // A worn costume that was missing from the previous list has just been put on, unless it is in
    // `addedByOthers`; then it doesn't take the selection.
    const isNew = worn !== undefined && !selection.costumes.includes(worn) && !addedByOthers.has(worn);
    // With "a" selected and "b" worn, a "c" that is added but not worn leaves "a" selected. If "a"
    // is deleted, or the target changes, the selection falls back to the worn costume.
    const stays = selection.target === target && !isNew && costumes.includes(selection.costume!);
    setSelection({ target, costumes, costume: stays ? selection.costume : worn });
  }
  // The ref keeps the function of the first render, so `select` can be a dependency without
  // causing changes. It looks the costume up when called, not when rendered.
  const select = useRef((index: number) =>
    setSelection((before) => {
      const costume = vm.editingTarget?.getCostumes()[index];
      // Returning the same state object tells React that nothing changed.
      return before.costume === costume ? before : { ...before, costume };
    }),
  );
  // An add-on may have chosen another one while the tab was on its way.
  useLayoutEffect(() => select.current(vm.editingTarget?.currentCostume ?? 0), [vm]);
  // `indexOf` gives -1 for a costume that isn't in the list, and for an empty list; both become 0.
  return { index: Math.max(0, costumes.indexOf(selection.costume!)), select: select.current };
}

/**
 * Skips rendering while all props are identical, so anything created inline below would defeat it.
 */
const Panel = memo(AssetPanel);

/** The costumes of the edited sprite, or the backdrops, and the paint editor. In the page only while selected. */
export const ConnectedCostumeTab = ErrorBoundaryHOC("Costume Tab")(function CostumeTab({ vm }: { vm: VirtualMachine }) {
  const store = useEditorStore();
  const intl = useIntl();
  const { index, select } = useSelection(vm);
  // Lets the drop handler, which is created once, read the index of the latest render instead of
  // the one it was created with.
  const selectedIndex = useRef(index);
  selectedIndex.current = index;
  const isStage = vm.editingTarget?.isStage ?? false;
  // `listItem` makes new objects at every render, hence the detour before they reach the memoised
  // panel.
  const items = useSameItems((vm.editingTarget?.getCostumes() ?? []).map(listItem));

  const actions = useMemo(() => createCostumeActions(vm, store, select), [vm, store, select]);
  const handleDrop = useRef((drop: Drop) => actions.handleDrop(drop, selectedIndex.current));
  const addEntries = useMemo<AddEntry[]>(
    () => [
      {
        id: "upload",
        title: intl.formatMessage(isStage ? messages.uploadBackdrop : messages.uploadCostume),
        icon: addIcons.upload,
        file: { accept: IMAGE_FILES, multiple: true, onFiles: actions.handleCostumeUpload },
      },
      {
        id: "surprise",
        title: intl.formatMessage(messages.surprise),
        icon: addIcons.surprise,
        onClick: isStage ? actions.handleSurpriseBackdrop : actions.handleSurpriseCostume,
      },
      {
        id: "paint",
        title: intl.formatMessage(messages.paint),
        icon: addIcons.paint,
        // The name is formatted with index 1 whatever the number of costumes.
        onClick: () => {
          const name = isStage ? sharedMessages.backdrop : sharedMessages.costume;
          actions.handleNewBlankCostume(intl.formatMessage(name, { index: 1 }));
        },
      },
      {
        id: "library",
        title: intl.formatMessage(isStage ? messages.backdropLibrary : messages.costumeLibrary),
        icon: addIcons.library,
        onClick: () => store.dispatch(isStage ? openBackdropLibrary() : openCostumeLibrary()),
      },
    ],
    [actions, intl, isStage, store],
  );
  // The element is memoised because it is a child of the panel, and a new one would make the panel
  // render each time.
  const editor = useMemo(() => <LoadedArea load={paintEditor} selectedCostumeIndex={index} vm={vm} />, [index, vm]);
  // Has to stay below all hooks, since React needs the same hooks in the same order at each
  // render.
  if (!vm.editingTarget) return null;
  // With a single item there is no delete handler, so the last costume can't be deleted from this
  // list.
  return (
    <Panel
      addEntries={addEntries}
      addIcon={isStage ? icons.addBackdrop : icons.addCostume}
      items={items}
      kind="costume"
      selectedItemIndex={index}
      onDeleteClick={items.length > 1 ? actions.handleDeleteCostume : undefined}
      onDrop={handleDrop.current}
      onDuplicateClick={actions.handleDuplicateCostume}
      onExportClick={actions.handleExportCostume}
      onItemClick={actions.handleSelectCostume}
    >
      {editor}
    </Panel>
  );
});
