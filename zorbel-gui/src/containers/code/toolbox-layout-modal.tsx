/*
 * Connects the toolbox layout dialog to the editor store. The layout itself lives in the store;
 * only the selected group and the drawn pictures are local state. An edit takes the layout stored
 * at that moment, passes the result through normalizing and dispatches it, and the changed store
 * then renders the dialog again. Import and reset replace the whole layout by the same way through
 * `store`.
 */
import { useEffect, useMemo, useState } from "react";
import { useIntl } from "react-intl";
import { type BlockPictures, drawBlockPictures } from "../../components/code/toolbox-layout-modal/block-pictures.ts";
import { messages } from "../../components/code/toolbox-layout-modal/messages.ts";
import {
  type LayoutCategory,
  ToolboxLayoutModal,
} from "../../components/code/toolbox-layout-modal/toolbox-layout-modal.tsx";
import { blockEditorLoader } from "../../lib/block-editor/loader.ts";
import { downloadBlob } from "../../lib/download-blob.ts";
import { formatText } from "../../lib/format-text.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { defaultToolboxLayout, type ToolboxLayout } from "../../lib/stored-settings.ts";
import {
  addGroup,
  deleteGroup,
  toggleBlockHidden,
  toggleBlockInGroup,
  updateGroup,
} from "../../lib/toolbox-layout/edit-layout.ts";
import { LAYOUT_FILE_NAME, readLayoutFile, writeLayoutFile } from "../../lib/toolbox-layout/layout-file.ts";
import {
  GROUP_BORDER,
  GROUP_COLOUR,
  hiddenBlocksOf,
  listDefaultToolboxBlocks,
  normalizeToolboxLayout,
  readToolboxLayout,
  type ToolboxBlockEntry,
  toolboxLayoutCategories,
} from "../../lib/toolbox-layout/toolbox-layout.ts";
import { closeToolboxLayoutModal } from "../../reducers/modals.ts";
import { setToolboxLayout } from "../../reducers/pq.ts";

/** The title in the language of the blocks. */
function titleOf({ message, name }: (typeof toolboxLayoutCategories)[number]): string {
  // The names of the block language come from the loaded block editor, so until then the plain
  // name stands in. It does so too when the lookup gives an empty text.
  if (!blockEditorLoader.isLoaded()) return name;
  return blockEditorLoader.get().utils.replaceMessageReferences(`%{BKY_CATEGORY_${message}}`) || name;
}

const toCategories = (blocks: readonly ToolboxBlockEntry[]): LayoutCategory[] =>
  toolboxLayoutCategories.map((category) => {
    // A category without blocks of its own still gets an entry. `own[0]` is undefined then, and
    // the colours fall back to those of groups.
    const own = blocks.filter(({ categoryId }) => categoryId === category.id);
    return {
      id: category.id,
      title: titleOf(category),
      colour: own[0]?.categoryColour || GROUP_COLOUR,
      secondaryColour: own[0]?.categorySecondaryColour || GROUP_BORDER,
      blocks: own,
    };
  });

/** Lets the user hide blocks of the palette and gather others in categories of his own. Every change acts at once. */
export function ToolboxLayoutModalContainer() {
  const { dispatch, getState } = useEditorStore();
  const intl = useIntl();
  const storedLayout = useEditorState((state) => state.zorbelGui.pq.toolboxLayout);
  const layout = useMemo(() => readToolboxLayout(storedLayout), [storedLayout]);
  // The function is passed uncalled, so React runs it for the first render only. The list keeps
  // its identity after that, which keeps the effect below from drawing the pictures again at each
  // render.
  const [blocks] = useState(listDefaultToolboxBlocks);
  // Kept as an id, so it can outlive its group. When no group has it any more, for instance after
  // a deletion, the first group is shown as selected.
  const [selectedGroupId, setSelectedGroupId] = useState<string | undefined>(layout.groups[0]?.id);
  const [pictures, setPictures] = useState<BlockPictures | null>(null);

  useEffect(() => {
    // Loading may end after the dialog has closed. The cleanup clears this flag, and the pictures
    // are then not drawn at all.
    let isOpen = true;
    void blockEditorLoader.load().then((kit) => {
      if (isOpen) setPictures(drawBlockPictures(kit, blocks));
    });
    return () => {
      isOpen = false;
    };
  }, [blocks]);

  const store = (changed: ToolboxLayout) => dispatch(setToolboxLayout(normalizeToolboxLayout(changed)));
  /** Every change starts from what is stored at that moment. */
  const change = <Rest extends unknown[]>(edit: (layout: ToolboxLayout, ...rest: Rest) => ToolboxLayout) => {
    // Reading the store here rather than using `layout` lets two edits made before the next render
    // build on each other. With `layout`, the second would overwrite the first.
    return (...rest: Rest) => store(edit(readToolboxLayout(getState().zorbelGui.pq.toolboxLayout), ...rest));
  };

  const importFile = async (file: File) => {
    try {
      // Reading comes before both changes, so a file that cannot be read leaves the selection and
      // the stored layout as they were.
      const imported = readLayoutFile(await file.text());
      setSelectedGroupId(imported.groups[0]?.id);
      store(imported);
    } catch (error) {
      alert(formatText(messages.importFailed, { error: (error as Error).message }));
    }
  };

  return (
    <ToolboxLayoutModal
      categories={toCategories(blocks)}
      enabled={layout.enabled}
      groups={layout.groups}
      isBlockHidden={({ categoryId, key }) => hiddenBlocksOf(layout, categoryId).includes(key)}
      pictures={pictures}
      selectedGroup={layout.groups.find(({ id }) => id === selectedGroupId) ?? layout.groups[0]}
      onAddGroup={() => {
        change(addGroup)(intl.formatMessage(messages.newGroupName));
        // The store has changed by the time the dispatch above returns, while `layout` is still
        // the one of this render. So the new group's id is read from the store, where it is
        // expected at the end of the list.
        setSelectedGroupId(getState().zorbelGui.pq.toolboxLayout.groups.at(-1)?.id);
      }}
      onClose={() => dispatch(closeToolboxLayoutModal())}
      onDeleteGroup={change(deleteGroup)}
      onExport={() => {
        downloadBlob(LAYOUT_FILE_NAME, new Blob([writeLayoutFile(layout)], { type: "application/json" }));
      }}
      onImport={importFile}
      onReset={() => store(defaultToolboxLayout)}
      onSelectGroup={setSelectedGroupId}
      onToggleBlockHidden={change(toggleBlockHidden)}
      onToggleBlockInGroup={change(toggleBlockInGroup)}
      onToggleEnabled={change((current) => ({ ...current, enabled: !current.enabled }))}
      onUpdateGroup={change(updateGroup)}
    />
  );
}
