/*
 * Draws the tab strip, one panel for each of its three tabs, and the backpack below them if it is
 * wanted. The active index comes from the store, and a click on a tab dispatches the new one, so
 * the strip and the panels follow the same value. The code panel keeps its workspace mounted and
 * only tells it whether it is visible, while the costume and sound editors are mounted just while
 * their tab is active and the area isn't hidden. The second tab speaks of backdrops when the stage
 * is the editing target.
 */
import blocksSvg from "lucide-static/icons/blocks.svg?raw";
import brushSvg from "lucide-static/icons/brush.svg?raw";
import speakerSvg from "lucide-static/icons/volume-2.svg?raw";
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { accentIcon, whiteIcon } from "#widgets/icons/index.ts";
import { Box } from "#widgets/layout/box.tsx";
import { LoadedArea } from "#widgets/on-demand/loaded-area.tsx";
import { ConnectedBackpack } from "../../containers/backpack.tsx";
import { ConnectedBlocks } from "../../containers/code/connected-blocks.tsx";
import type { EditorProps } from "../../lib/editor-props.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { BLOCKS_MAP } from "../../lib/themes/theme.ts";
import { activateTab, BLOCKS_TAB_INDEX, COSTUMES_TAB_INDEX, SOUNDS_TAB_INDEX } from "../../reducers/editor-tab.ts";
import { openExtensionLibrary } from "../../reducers/modals.ts";
import { Watermark } from "../sprites/watermark/watermark.tsx";
import extensionSvg from "./add-extension.svg?raw";
import styles from "./gui.module.css";
import { TabStrip, tabId } from "./tab-strip.tsx";

const messages = defineMessages({
  addExtension: {
    id: "gui.gui.addExtension",
    defaultMessage: "Add Extension",
    description: "Button under the block palette",
  },
});

/**
 * Made once at module level, like the button's icon below, so drawing the area again doesn't
 * convert the SVG texts anew.
 */
const icons = { code: accentIcon(blocksSvg), costumes: accentIcon(brushSvg), sounds: accentIcon(speakerSvg) };
const extensionIcon = whiteIcon(extensionSvg);

/**
 * Both loaders stand outside the component so that `LoadedArea` gets the same function at each
 * drawing, and not one that looks new every time.
 */
const costumeTab = async () => (await import("../../containers/costumes/costume-tab.tsx")).ConnectedCostumeTab;
const soundTab = async () => (await import("../../containers/sounds/sound-tab.tsx")).ConnectedSoundTab;

interface Props extends Pick<EditorProps, "backpackHost" | "backpackVisible" | "basePath" | "canUseCloud"> {
  /** The user has closed all windows in which it could be seen, so keys must change nothing here. */
  isHidden: boolean;
}

/** Code, costumes and sounds of the sprite that is being edited. Stands in the element of `useLiveArea`. */
export function EditorArea(props: Props) {
  // `basePath` must end in a slash, since the media path is put together without adding one: the
  // default "./" gives "./static/", then the folder of the block theme, then a slash.
  const { backpackHost = null, backpackVisible, basePath = "./", canUseCloud = false, isHidden } = props;
  const { dispatch } = useEditorStore();
  const intl = useIntl();
  // This is a position in the `tabs` array below, because the strip reports the position that was
  // clicked. The order there, code, costumes, sounds, must therefore agree with the three tab
  // constants that the panels are compared with.
  const activeIndex = useEditorState((state) => state.zorbelGui.editorTab.activeTabIndex);
  // Only this much of the targets: while a project runs they change all the time.
  const isStage = useEditorState(
    ({ zorbelGui: { targets } }) => targets.stage.id !== undefined && targets.stage.id === targets.editingTarget,
  );
  // Serves the workspace twice: its block colours choose the media folder, and the whole theme is
  // passed on as well.
  const { theme } = useEditorState((state) => state.zorbelGui.theme);
  const year = useEditorState((state) => state.zorbelGui.timeTravel.year);
  const vm = useEditorState((state) => state.zorbelGui.vm);

  // Gives a panel its attributes. All three panel elements are in the page at any time, and the
  // class on the active one is what sets it apart. `tabId` comes from the tab strip's module, so
  // that the label refers to the tab of the same index.
  const panel = (index: number) => ({
    "aria-labelledby": tabId(index),
    className: classNames(styles.tabPanel, index === activeIndex && styles.isSelected),
    role: "tabpanel",
  });
  // The icon inside the button has an empty `alt`, so this title is also what gives the button its
  // accessible name.
  const addExtension = intl.formatMessage(messages.addExtension);
  return (
    <>
      <div className={styles.tabs} data-tabs="true">
        <TabStrip
          activeIndex={activeIndex}
          tabs={[
            {
              icon: icons.code,
              label: <FormattedMessage defaultMessage="Code" description="Tab of the scripts" id="gui.gui.codeTab" />,
            },
            {
              icon: icons.costumes,
              label: isStage ? (
                <FormattedMessage
                  defaultMessage="Backdrops"
                  description="Tab of the stage's pictures"
                  id="gui.gui.backdropsTab"
                />
              ) : (
                <FormattedMessage
                  defaultMessage="Costumes"
                  description="Tab of a sprite's pictures"
                  id="gui.gui.costumesTab"
                />
              ),
            },
            {
              icon: icons.sounds,
              label: (
                <FormattedMessage defaultMessage="Sounds" description="Tab of the sounds" id="gui.gui.soundsTab" />
              ),
            },
          ]}
          onActivateTab={(index) => dispatch(activateTab(index))}
        />
        <div {...panel(BLOCKS_TAB_INDEX)}>
          <Box className={styles.blocksWrapper}>
            {/* A new year builds the whole workspace anew. */}
            <ConnectedBlocks
              canUseCloud={canUseCloud}
              isVisible={activeIndex === BLOCKS_TAB_INDEX && !isHidden}
              key={year}
              options={{ media: `${basePath}static/${BLOCKS_MAP[theme.blocks].blocksMediaFolder}/` }}
              theme={theme}
              vm={vm}
            />
          </Box>
          <Box className={styles.extensionButtonContainer}>
            <button
              className={styles.extensionButton}
              title={addExtension}
              type="button"
              onClick={() => dispatch(openExtensionLibrary())}
            >
              <img alt="" className={styles.extensionButtonIcon} draggable={false} src={extensionIcon} />
            </button>
          </Box>
          <Watermark />
        </div>
        <div {...panel(COSTUMES_TAB_INDEX)}>
          {activeIndex === COSTUMES_TAB_INDEX && !isHidden && <LoadedArea load={costumeTab} vm={vm} />}
        </div>
        <div {...panel(SOUNDS_TAB_INDEX)}>
          {activeIndex === SOUNDS_TAB_INDEX && !isHidden && <LoadedArea load={soundTab} vm={vm} />}
        </div>
      </div>
      {backpackVisible && <ConnectedBackpack host={backpackHost} />}
    </>
  );
}
