/*
 * Renders the dialog for arranging the palette: the editor's categories with a checkbox for each
 * block on one side, the user's groups and an editor for the selected one on the other. Apart from
 * the name being typed, all state belongs to the owner. Each click or keystroke goes up through a
 * callback at once, and the dialog changes when new props come down; there is no step that
 * confirms. The same block rows serve both sides and share one set of pictures, which may arrive
 * later than the rows.
 */
import { type ReactNode, useState } from "react";
import { FormattedMessage, type MessageDescriptor, useIntl } from "react-intl";
import { PlainButton, PlainFileButton } from "#widgets/buttons/plain-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { Modal } from "#widgets/dialogs/modal.tsx";
import { Checkbox } from "#widgets/fields/checkbox.tsx";
import type { ToolboxGroup } from "../../../lib/stored-settings.ts";
import type { ToolboxBlockEntry } from "../../../lib/toolbox-layout/toolbox-layout.ts";
import type { BlockPictures } from "./block-pictures.ts";
import { messages } from "./messages.ts";
import { ToolboxBlockPreview } from "./toolbox-block-preview.tsx";
import styles from "./toolbox-layout-modal.module.css";

/** One of the editor's own categories. */
export interface LayoutCategory {
  id: string;
  title: string;
  colour: string;
  secondaryColour: string;
  /**
   * Block keys identify rows, pictures and membership in groups, so they must stay the same from
   * one render to the next.
   */
  blocks: ToolboxBlockEntry[];
}

interface GroupActions {
  onDeleteGroup: (id: string) => void;
  /**
   * Takes a block out of the group or puts it in, depending on whether the group holds it already.
   * Its row moves to the other column once the changed group comes back as a prop.
   */
  onToggleBlockInGroup: (id: string, block: ToolboxBlockEntry) => void;
  /**
   * Gets just the fields that change: the name alone, or both colours together. The owner has to
   * merge them into the group.
   */
  onUpdateGroup: (id: string, change: Partial<ToolboxGroup>) => void;
}

interface Props extends GroupActions {
  categories: readonly LayoutCategory[];
  /**
   * Drives the checkbox in the top bar and nothing else here: the lists and groups can be edited
   * while it is false.
   */
  enabled: boolean;
  groups: readonly ToolboxGroup[];
  /**
   * The opposite of the tick: a hidden block has an empty checkbox in the list of categories.
   */
  isBlockHidden: (block: ToolboxBlockEntry) => boolean;
  /** Null until they are drawn. */
  pictures: BlockPictures | null;
  /** The group whose blocks are shown. */
  selectedGroup?: ToolboxGroup;
  onAddGroup: () => void;
  onClose: () => void;
  onExport: () => void;
  /**
   * Gets the chosen file unread. The file dialog's filter for JSON is a mere suggestion, so the
   * content still has to be checked.
   */
  onImport: (file: File) => void;
  onReset: () => void;
  onSelectGroup: (id: string) => void;
  onToggleBlockHidden: (block: ToolboxBlockEntry) => void;
  onToggleEnabled: () => void;
}

/**
 * Passes no values, so it suits messages without placeholders. The one with a name in it,
 * editingGroup, goes to FormattedMessage directly.
 */
const Text = ({ of: message }: { of: MessageDescriptor }) => <FormattedMessage {...message} />;

/** The dialog in which the user arranges the palette. */
export function ToolboxLayoutModal(props: Props) {
  // The class names that come with the pictures are put around both panels, as the copied drawings
  // take their font from them. While pictures is null the rows are there already, with empty
  // previews, and can be ticked.
  const { categories, groups, pictures, selectedGroup } = props;
  const intl = useIntl();
  return (
    <Modal
      className={styles.modalContent}
      contentLabel={intl.formatMessage(messages.title)}
      id="toolboxLayoutModal"
      steady
      onRequestClose={props.onClose}
    >
      <div className={styles.body}>
        <TopBar {...props} />
        <p className={styles.hint}>
          <Text of={messages.hint} />
        </p>
        <div className={classNames(styles.panels, pictures?.className)}>
          <section className={styles.panel}>
            <h2 className={styles.panelTitle}>
              <Text of={messages.defaultCategories} />
            </h2>
            {categories.map(({ blocks, colour, id, secondaryColour, title }) => (
              <div key={id}>
                <h3 className={styles.categoryTitle}>
                  <span
                    className={styles.categoryMark}
                    style={{ backgroundColor: colour, borderColor: secondaryColour }}
                  />
                  {title}
                </h3>
                {blocks.map((block) => (
                  <BlockRow
                    block={block}
                    isChecked={!props.isBlockHidden(block)}
                    key={block.key}
                    pictures={pictures}
                    onToggle={props.onToggleBlockHidden}
                  />
                ))}
              </div>
            ))}
          </section>
          <section className={styles.panel}>
            <h2 className={styles.panelTitle}>
              <Text of={messages.customGroups} />
              <PlainButton className={styles.button} onClick={props.onAddGroup}>
                <Text of={messages.addGroup} />
              </PlainButton>
            </h2>
            <div className={styles.chips}>
              {groups.map(({ blocks, id, name }) => (
                <button
                  aria-pressed={id === selectedGroup?.id}
                  className={classNames(styles.chip, id === selectedGroup?.id && styles.isSelected)}
                  key={id}
                  type="button"
                  onClick={() => props.onSelectGroup(id)}
                >
                  <span className={styles.chipName} dir="auto">
                    {name}
                  </span>
                  <span className={styles.chipCount}>{blocks.length}</span>
                </button>
              ))}
              <button
                aria-label={intl.formatMessage(messages.addGroup)}
                className={styles.chip}
                type="button"
                onClick={props.onAddGroup}
              >
                +
              </button>
            </div>
            {selectedGroup ? (
              <GroupEditor {...props} group={selectedGroup} />
            ) : (
              <p className={styles.empty}>
                <Text of={messages.noGroups} />
              </p>
            )}
          </section>
        </div>
      </div>
    </Modal>
  );
}

/**
 * Receives all props of the dialog but uses just those that concern the arrangement as a whole.
 */
function TopBar({ enabled, onExport, onImport, onReset, onToggleEnabled }: Props) {
  return (
    <div className={styles.topBar}>
      <label className={styles.enable}>
        <Checkbox checked={enabled} onChange={onToggleEnabled} />
        <Text of={messages.enable} />
      </label>
      <PlainFileButton
        accept=".json,application/json"
        className={styles.button}
        label={useIntl().formatMessage(messages.importConfigLabel)}
        onChoose={onImport}
      >
        <Text of={messages.importConfig} />
      </PlainFileButton>
      <PlainButton className={styles.button} onClick={onExport}>
        <Text of={messages.exportConfig} />
      </PlainButton>
      <PlainButton className={styles.button} onClick={onReset}>
        <Text of={messages.reset} />
      </PlainButton>
    </div>
  );
}

/**
 * Edits the group it is given. Whatever else is in the props is gathered in actions, from which
 * the three group callbacks are called with this group's id. One colour field sets both colour and
 * secondaryColour, so a group's edge gets the same colour as its face.
 */
function GroupEditor({ categories, group, pictures, ...actions }: Props & { group: ToolboxGroup }) {
  const { id, name } = group;
  const intl = useIntl();
  /** A group always has a name, but whoever types a new one may empty the field first. */
  const [typedName, setTypedName] = useState<string | null>(null);
  // A set makes the test for each block quick; both columns go through the complete list of blocks
  // on every render.
  const keys = new Set(group.blocks.map(({ key }) => key));
  // Rows come from the categories and not from the group, so both columns keep the palette's
  // order, whatever the order in which blocks were added. A key that is in no category gets no
  // row.
  const blocks = categories.flatMap((category) => category.blocks);
  // Splits all blocks by membership: true gives those in the group, false the others, whether or
  // not they are hidden in their category. With blocks a, b, c and a group of b, rows(true) is b
  // and rows(false) is a and c.
  const rows = (isChecked: boolean) =>
    blocks
      .filter(({ key }) => keys.has(key) === isChecked)
      .map((block) => (
        <BlockRow
          block={block}
          isChecked={isChecked}
          key={block.key}
          pictures={pictures}
          onToggle={() => actions.onToggleBlockInGroup(id, block)}
        />
      ));
  return (
    <div className={styles.groupEditor}>
      <FormattedMessage {...messages.editingGroup} values={{ name: <bdi>{name}</bdi> }} />
      <div className={styles.groupFields}>
        <input
          aria-label={intl.formatMessage(messages.groupName)}
          className={styles.groupName}
          dir="auto"
          type="text"
          value={typedName ?? name}
          onBlur={() => setTypedName(null)}
          onChange={({ target }) => {
            // From here until the field loses focus, the typed text is shown instead of the
            // group's name. An empty text counts as typed, since ?? falls back on null alone; with
            // || the old name would jump back in when the last letter is deleted.
            setTypedName(target.value);
            // Sent for each keystroke, the empty text included. On blur the field shows whatever
            // name the owner has kept.
            actions.onUpdateGroup(id, { name: target.value });
          }}
        />
        <input
          aria-label={intl.formatMessage(messages.groupColour)}
          className={styles.groupColour}
          type="color"
          value={group.colour}
          onChange={({ target: { value: colour } }) => actions.onUpdateGroup(id, { colour, secondaryColour: colour })}
        />
        <PlainButton className={styles.button} onClick={() => actions.onDeleteGroup(id)}>
          <Text of={messages.deleteGroup} />
        </PlainButton>
      </div>
      <div className={styles.columns}>
        <Column empty={messages.noSelectedGroupBlocks} rows={rows(true)} title={messages.addedBlocks} />
        <Column empty={messages.noAvailableBlocks} rows={rows(false)} title={messages.availableBlocks} />
      </div>
    </div>
  );
}

/**
 * Shows the message in empty when there are no rows, so that a column is not blank beneath its
 * title.
 */
function Column({ empty, rows, title }: { empty: MessageDescriptor; rows: ReactNode[]; title: MessageDescriptor }) {
  return (
    <div>
      <h3 className={styles.columnTitle}>
        <Text of={title} />
      </h3>
      {rows.length > 0 ? (
        rows
      ) : (
        <p className={styles.empty}>
          <Text of={empty} />
        </p>
      )}
    </div>
  );
}

interface RowProps {
  block: ToolboxBlockEntry;
  isChecked: boolean;
  pictures: BlockPictures | null;
  /**
   * The category list uses the block passed here; GroupEditor ignores it, as its closure already
   * knows block and group.
   */
  onToggle: (block: ToolboxBlockEntry) => void;
}

/**
 * The label encloses the picture, so a click on the block ticks the checkbox too. If the pictures
 * are not drawn yet or have none for this key, the preview gets undefined and stays empty.
 */
function BlockRow({ block, isChecked, pictures, onToggle }: RowProps) {
  return (
    <label className={styles.blockRow}>
      <Checkbox checked={isChecked} data-block={block.key} onChange={() => onToggle(block)} />
      <ToolboxBlockPreview picture={pictures?.byKey.get(block.key)} />
    </label>
  );
}
