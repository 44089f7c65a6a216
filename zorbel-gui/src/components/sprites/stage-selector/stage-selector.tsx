/*
 * Draws the tile that stands for the stage: a picture of the backdrop that shows, the number of
 * backdrops, and a menu for adding more. The tile holds no state of its own. What it shows comes
 * in through props, except for the writing direction, which it reads from the editor's store, and
 * each click or choice goes out through a callback. The menu's entries are built here from
 * translated titles, shared icons and those callbacks, and handed to the add menu as data.
 */
import addBackdropSvg from "lucide-static/icons/image-plus.svg?raw";
import { useMemo } from "react";
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import type { AssetLike } from "#runtime/model/records.ts";
import { leaveToKeyboard } from "#widgets/buttons/watch-buttons.ts";
import { classNames } from "#widgets/class-names.ts";
import { whiteIcon } from "#widgets/icons/index.ts";
import { Box } from "#widgets/layout/box.tsx";
import type { DropAreaProps } from "../../../containers/drag/drop-area-hoc.tsx";
import { useCostumeUrl } from "../../../lib/costume-url.ts";
import type { AddEntry } from "../../../lib/editor-hooks/menus.ts";
import { sharedMessages } from "../../../lib/shared-messages.ts";
import { useEditorState } from "../../../lib/store-hooks.ts";
import { IMAGE_FILES } from "../../../lib/uploads/costume-upload.ts";
import { AddMenu } from "../../assets/add-menu/add-menu.tsx";
import { addIcons } from "../../assets/add-menu/icons.ts";
import { SmallPicture } from "../../assets/small-picture.tsx";
import styles from "./stage-selector.module.css";

const messages = defineMessages({
  upload: {
    id: "gui.stageSelector.addBackdropFromFile",
    defaultMessage: "Upload Backdrop",
    description: "Adds backdrops from files",
  },
  surprise: {
    id: "gui.stageSelector.addBackdropFromSurprise",
    defaultMessage: "Surprise",
    description: "Adds any backdrop of the library",
  },
  paint: {
    id: "gui.stageSelector.addBackdropFromPaint",
    defaultMessage: "Paint",
    description: "Adds an empty backdrop",
  },
  library: {
    id: "gui.spriteSelector.addBackdropFromLibrary",
    defaultMessage: "Choose a Backdrop",
    description: "Opens the backdrop library",
  },
});

/**
 * Made once when the module loads, so every render hands the menu the same icon.
 */
const addIcon = whiteIcon(addBackdropSvg);

/**
 * The drag and drop part, with `containerRef` and `dragOver`, comes from `DropAreaProps`; the rest
 * describes the stage and says where clicks go.
 */
interface Props extends DropAreaProps {
  /** The backdrop that shows. */
  asset?: AssetLike | null;
  backdropCount: number;
  /**
   * Written to the tile's `data-block-drop-target-id` attribute, which marks the element as a
   * place for dropped blocks.
   */
  id: string;
  /**
   * Gives the tile the same look as `dragOver` does; either of the two is enough.
   */
  raised: boolean;
  receivedBlocks: boolean;
  selected: boolean;
  onClick: () => void;
  onMouseEnter: () => void;
  onMouseLeave: () => void;
  /**
   * Gets what was chosen in the upload entry, which allows several files at once.
   */
  onBackdropFileUpload: (files: Iterable<File>) => void;
  /**
   * Gets the translated name for the new backdrop, so the receiver need not know the language.
   */
  onEmptyBackdropClick: (name: string) => void;
  onNewBackdropClick: () => void;
  onSurpriseBackdropClick: () => void;
}

/** The tile of the stage. */
export function StageSelector(props: Props) {
  const { containerRef, dragOver, id, raised, receivedBlocks, selected } = props;
  const { onBackdropFileUpload, onEmptyBackdropClick, onNewBackdropClick, onSurpriseBackdropClick } = props;
  // Without a url the picture is left out, while the title, the count and the menu stay.
  const url = useCostumeUrl(props.asset);
  const intl = useIntl();
  // Only the side of the menu's tooltip depends on this: left as a rule, right in languages
  // written from right to left.
  const isRtl = useEditorState((state) => state.locales.isRtl);
  // Kept between renders until the language or a callback changes. Callbacks that are made anew on
  // each render of the parent would undo this and rebuild the list every time.
  const entries = useMemo<AddEntry[]>(
    () => [
      {
        id: "upload",
        title: intl.formatMessage(messages.upload),
        icon: addIcons.upload,
        file: { accept: IMAGE_FILES, multiple: true, onFiles: onBackdropFileUpload },
      },
      {
        id: "surprise",
        title: intl.formatMessage(messages.surprise),
        icon: addIcons.surprise,
        onClick: onSurpriseBackdropClick,
      },
      {
        id: "paint",
        title: intl.formatMessage(messages.paint),
        icon: addIcons.paint,
        // The name is put into words at the click, always with index 1, whatever the number of
        // backdrops. The entry wraps the callback so that it gets this name as its argument.
        onClick: () => onEmptyBackdropClick(intl.formatMessage(sharedMessages.backdrop, { index: 1 })),
      },
      {
        id: "library",
        title: intl.formatMessage(messages.library),
        icon: addIcons.library,
        onClick: onNewBackdropClick,
      },
    ],
    [intl, onBackdropFileUpload, onEmptyBackdropClick, onNewBackdropClick, onSurpriseBackdropClick],
  );
  return (
    <Box
      aria-pressed={selected}
      className={classNames(
        styles.stageSelector,
        selected && styles.isSelected,
        (raised || dragOver) && styles.raised,
        receivedBlocks && styles.receivedBlocks,
      )}
      componentRef={containerRef}
      data-block-drop-target-id={id}
      role="button"
      tabIndex={0}
      onClick={props.onClick}
      onFocus={leaveToKeyboard}
      onMouseEnter={props.onMouseEnter}
      onMouseLeave={props.onMouseLeave}
    >
      <div className={styles.header}>
        <div className={styles.headerTitle}>
          <FormattedMessage
            defaultMessage="Stage"
            description="Title of the stage's tile"
            id="gui.stageSelector.stage"
          />
        </div>
      </div>
      {url && <SmallPicture className={styles.costumeCanvas} src={url} />}
      <div className={styles.label}>
        <FormattedMessage
          defaultMessage="Backdrops"
          description="Above the number of backdrops"
          id="gui.stageSelector.backdrops"
        />
      </div>
      <div className={styles.count}>{props.backdropCount}</div>
      <AddMenu
        className={styles.addButton}
        entries={entries}
        img={addIcon}
        kind="backdrop"
        tooltipPlace={isRtl ? "right" : "left"}
      />
    </Box>
  );
}
