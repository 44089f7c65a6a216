import addBackdropSvg from "lucide-static/icons/image-plus.svg?raw";
import imageUpSvg from "lucide-static/icons/upload.svg?raw";
import { useMemo } from "react";
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { whiteIcon } from "#widgets/icons/index.ts";
import { Box } from "#widgets/layout/box.tsx";
import type { DropAreaProps } from "../../../lib/drag/drop-area-hoc.tsx";
import type { AddEntry } from "../../../lib/editor-hooks/menus.ts";
import { useEditorState } from "../../../lib/store-hooks.ts";
import { IMAGE_FILES } from "../../../lib/uploads/costume-upload.ts";
import { AddMenu } from "../../assets/add-menu/add-menu.tsx";
import styles from "./stage-selector.module.css";

const messages = defineMessages({
  upload: {
    id: "gui.stageSelector.addBackdropFromFile",
    defaultMessage: "Upload Backdrop",
    description: "Adds backdrops from files",
  },
});

const uploadIcon = whiteIcon(imageUpSvg);
const addIcon = whiteIcon(addBackdropSvg);

interface Props extends DropAreaProps {
  backdropCount: number;
  id: string;
  raised: boolean;
  receivedBlocks: boolean;
  selected: boolean;
  url?: string;
  onClick: () => void;
  onMouseEnter: () => void;
  onMouseLeave: () => void;
  onBackdropFileUpload: (files: Iterable<File>) => void;
}

/** The tile of the stage. */
export function StageSelector(props: Props) {
  const { containerRef, dragOver, id, raised, receivedBlocks, selected, url, onBackdropFileUpload } = props;
  const intl = useIntl();
  const isRtl = useEditorState((state) => state.locales.isRtl);
  const entries = useMemo<AddEntry[]>(
    () => [
      {
        id: "upload",
        title: intl.formatMessage(messages.upload),
        icon: uploadIcon,
        file: { accept: IMAGE_FILES, multiple: true, onFiles: onBackdropFileUpload },
      },
    ],
    [intl, onBackdropFileUpload],
  );
  return (
    <Box
      className={classNames(
        styles.stageSelector,
        selected && styles.isSelected,
        (raised || dragOver) && styles.raised,
        receivedBlocks && styles.receivedBlocks,
      )}
      componentRef={containerRef}
      data-block-drop-target-id={id}
      onClick={props.onClick}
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
      {url && <img alt="" className={styles.costumeCanvas} draggable={false} src={url} />}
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
