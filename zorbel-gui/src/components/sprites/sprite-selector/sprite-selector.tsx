/*
 * Lays out the sprite pane: the properties of the selected sprite, the tiles, and the buttons for
 * layers and for adding sprites. A running project hands in new sprite records all the time, so
 * the parts are separated by how often they have to change. The properties follow each update, the
 * tiles redraw when useTiles sees a different id, name or costume asset, and the menus depend on
 * the actions and the language. User input leaves through the actions object, whose handlers are
 * passed down directly.
 */
import layersSvg from "lucide-static/icons/layers.svg?raw";
import { memo, useMemo, useRef } from "react";
import { defineMessages, useIntl } from "react-intl";
import type { TargetEntry } from "#runtime/model/target.ts";
import { whiteIcon } from "#widgets/icons/index.ts";
import { Box } from "#widgets/layout/box.tsx";
import { ActionMenu } from "#widgets/menus/action-menu.tsx";
import type { SpriteActions } from "../../../containers/sprites/sprite-actions.ts";
import type { AddEntry } from "../../../lib/editor-hooks/menus.ts";
import type { StageDisplaySize } from "../../../lib/layout-constants.ts";
import { sharedMessages } from "../../../lib/shared-messages.ts";
import { useEditorState } from "../../../lib/store-hooks.ts";
import { SPRITE_FILES } from "../../../lib/uploads/sprite-upload.ts";
import type { HoveredTargetState } from "../../../reducers/hovered-target.ts";
import { AddMenu } from "../../assets/add-menu/add-menu.tsx";
import { addIcons } from "../../assets/add-menu/icons.ts";
import { SpriteInfo } from "../sprite-info/sprite-info.tsx";
import addSpriteSvg from "./add-sprite.svg?raw";
import { SpriteList } from "./sprite-list.tsx";
import styles from "./sprite-selector.module.css";

const messages = defineMessages({
  upload: {
    id: "gui.spriteSelector.addSpriteFromFile",
    defaultMessage: "Upload Sprite",
    description: "Adds sprites from files",
  },
  surprise: {
    id: "gui.spriteSelector.addSpriteFromSurprise",
    defaultMessage: "Surprise",
    description: "Adds any sprite of the library",
  },
  paint: {
    id: "gui.spriteSelector.addSpriteFromPaint",
    defaultMessage: "Paint",
    description: "Adds a sprite with an empty costume",
  },
  library: {
    id: "gui.spriteSelector.addSpriteFromLibrary",
    defaultMessage: "Choose a Sprite",
    description: "Opens the sprite library",
  },
  layers: {
    id: "gui.spriteSelector.manageSpriteLayers",
    defaultMessage: "Manage sprite layers",
    description: "Opens the dialog that puts sprites in front of each other",
  },
});

/**
 * Made once, so the icons stay the same values across draws.
 */
const icons = { add: whiteIcon(addSpriteSvg), layers: whiteIcon(layersSvg) };

interface Props {
  /**
   * SpriteMenus is skipped while this is the same object, so a new one at each draw would undo
   * that. The tiles depend in the same way on the handlers taken from it.
   */
  actions: SpriteActions;
  editingTarget?: string | null;
  hoveredTarget: HoveredTargetState;
  raised: boolean;
  /**
   * The keys are target ids, and the order of the values is the order of the tiles.
   */
  sprites: Record<string, TargetEntry>;
  stageSize: StageDisplaySize;
}

/**
 * Skips the whole list while its props are identical, which works because useTiles returns the
 * same array again.
 */
const Sprites = memo(SpriteList);

/** The sprites as a list, which stays the same while none of them looks different: running projects move them. */
function useTiles(sprites: Record<string, TargetEntry>): readonly TargetEntry[] {
  // A ref and not state, since storing the new list during a draw must not cause another one. The
  // assets are kept beside the items because an old record may already hold the new asset, and
  // comparing the records would then find no change.
  const shown = useRef<{ items: readonly TargetEntry[]; assets: unknown[] }>({ items: [], assets: [] });
  const { current: last } = shown;
  const items = Object.values(sprites);
  // A costume that somebody draws on stays the same record and gets another asset.
  const assets = items.map(({ costume }) => costume?.asset);
  // Compares place by place, so two sprites that swap places count as a change too. Position, size
  // and direction are left out: a sprite that moves from x 0 to x 10 still counts as the same.
  const isSame = ({ id, name }: TargetEntry, place: number) => {
    const before = last.items[place];
    return before?.id === id && before.name === name && last.assets[place] === assets[place];
  };
  // The lengths are compared first because the check by place misses a removal at the end: after
  // A, B, C, the list A, B matches at both of its places.
  if (items.length !== last.items.length || !items.every(isSame)) shown.current = { items, assets };
  // May return older records whose position and direction are out of date. Whatever reads more
  // than id, name and costume from them needs its own comparison in isSame.
  return shown.current.items;
}

/** The selected sprite's properties above the tiles of all sprites. */
export function SpriteSelector({ actions, editingTarget, hoveredTarget, raised, sprites, stageSize }: Props) {
  // Undefined when the edited target is not among the sprites. The properties are then disabled
  // and get no values.
  const selected = sprites[editingTarget ?? ""];
  // Numbers are rounded for display, so an x of 10.4 shows as 10, while the sprite keeps its exact
  // value. The tiles get their items from a hook called among the props, so no return may come
  // before this one.
  return (
    <Box className={styles.spriteSelector}>
      <SpriteInfo
        direction={selected && Math.round(selected.direction)}
        disabled={!selected}
        id={selected?.id}
        name={selected?.name}
        rotationStyle={selected?.rotationStyle}
        size={selected && Math.round(selected.size)}
        stageSize={stageSize}
        visible={selected?.visible}
        x={selected && Math.round(selected.x)}
        y={selected && Math.round(selected.y)}
        onChangeDirection={actions.handleChangeSpriteDirection}
        onChangeName={actions.handleChangeSpriteName}
        onChangeRotationStyle={actions.handleChangeSpriteRotationStyle}
        onChangeSize={actions.handleChangeSpriteSize}
        onChangeVisibility={actions.handleChangeSpriteVisibility}
        onChangeX={actions.handleChangeSpriteX}
        onChangeY={actions.handleChangeSpriteY}
      />
      <Sprites
        editingTarget={editingTarget}
        hoveredTarget={hoveredTarget}
        items={useTiles(sprites)}
        raised={raised}
        selectedId={editingTarget}
        onDeleteSprite={actions.handleDeleteSprite}
        onDrop={actions.handleDrop}
        onDuplicateSprite={actions.handleDuplicateSprite}
        onExportSprite={actions.handleExportSprite}
        onSelectSprite={actions.handleSelectSprite}
      />
      <SpriteMenus actions={actions} />
    </Box>
  );
}

/** Nothing that a running project does to its sprites changes them. */
const SpriteMenus = memo(function SpriteMenus({ actions }: Pick<Props, "actions">) {
  const intl = useIntl();
  // Read from the store and not from props, so a change of writing direction gets through the
  // memo.
  const isRtl = useEditorState((state) => state.locales.isRtl);
  // Keeps the entries the same between draws. A change of language brings a new intl object, and
  // the titles are formatted again.
  const { layers, entries } = useMemo(() => {
    const title = (name: keyof typeof messages) => intl.formatMessage(messages[name]);
    return {
      layers: {
        id: "layers",
        title: title("layers"),
        icon: icons.layers,
        onClick: actions.handleManageSpriteLayersClick,
      },
      entries: [
        {
          id: "upload",
          title: title("upload"),
          icon: addIcons.upload,
          file: { accept: SPRITE_FILES, multiple: true, onFiles: actions.handleSpriteUpload },
        },
        {
          id: "surprise",
          title: title("surprise"),
          icon: addIcons.surprise,
          onClick: actions.handleSurpriseSpriteClick,
        },
        {
          id: "paint",
          title: title("paint"),
          icon: addIcons.paint,
          // The names are formatted at the click, both with the number 1, and in the current
          // language because intl is a dependency of the memo.
          onClick: () => {
            const [name, costumeName] = [sharedMessages.sprite, sharedMessages.costume].map((message) =>
              intl.formatMessage(message, { index: 1 }),
            );
            // The array has exactly two names, one for each message, so neither can be missing.
            // The result is not awaited, and the click handler returns at once.
            void actions.handlePaintSpriteClick(name!, costumeName!);
          },
        },
        { id: "library", title: title("library"), icon: addIcons.library, onClick: actions.handleNewSpriteClick },
      ] satisfies AddEntry[],
    };
  }, [actions, intl]);
  // The side is mirrored along with the interface, and both buttons share it.
  const tooltipPlace = isRtl ? "right" : "left";
  return (
    <>
      <ActionMenu className={styles.layerButton} main={layers} tooltipPlace={tooltipPlace} />
      <AddMenu
        className={styles.addButton}
        entries={entries}
        img={icons.add}
        kind="sprite"
        tooltipPlace={tooltipPlace}
      />
    </>
  );
});
