/*
 * Draws the bar above the stage in the editor: run controls, coordinate controls, size buttons,
 * and the buttons for window fit and full screen. The width handed in drives the layout, since
 * button width, the small variant and the minimum width all derive from it. The chosen size lives
 * in the store and the hidden flag in a layout hook outside it. A size button writes both, and the
 * component subscribes to both, so a click comes back as a new render.
 */
import { type CSSProperties, useSyncExternalStore } from "react";
import { defineMessages, useIntl } from "react-intl";
import { type ToggleButton, ToggleButtons } from "#widgets/buttons/toggle-buttons.tsx";
import { classNames } from "#widgets/class-names.ts";
import { clamp } from "#widgets/geometry.ts";
import { Box } from "#widgets/layout/box.tsx";
import { layoutHooks } from "../../../lib/editor-hooks/layout.ts";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { setStageSizeMode } from "../../../reducers/stage-size.ts";
import { Controls } from "../controls/controls.tsx";
import { STAGE_BORDERS } from "../stage-dimensions.ts";
import { CoordinateControls } from "./coordinate-controls.tsx";
import { FullScreenButton } from "./full-screen-button.tsx";
import { autoFitIcon, fullStageIcon, largeStageIcon, smallStageIcon } from "./icons.ts";
import { StageButton } from "./stage-button.tsx";
import styles from "./stage-header.module.css";
import type { StageHeaderProps } from "./stage-header.tsx";

const messages = defineMessages({
  small: {
    id: "gui.stageHeader.stageSizeSmall",
    defaultMessage: "Switch to small stage",
    description: "Button that shows the stage at half size",
  },
  large: {
    id: "gui.stageHeader.stageSizeLarge",
    defaultMessage: "Switch to large stage",
    description: "Button that shows a wide stage 480 pixels wide",
  },
  full: {
    id: "pq.stageHeader.full",
    defaultMessage: "Switch to full stage",
    description: "Button that shows the stage in its own size",
  },
  autoFit: {
    id: "pq.stageHeader.autoFit",
    defaultMessage: "Auto fit stage to window",
    description: "Button that makes the stage as large as its window",
  },
});

const { stageHidden } = layoutHooks;

/** Above narrower stages there is no room for words and for the size of the coordinates' text, in pixels. */
const NARROW = 340;
/** How wide the buttons are: at least, at least beside another size of the stage, and at most. */
const BUTTON = { least: 24, leastOfMany: 20, most: 34 };

interface Props extends StageHeaderProps {
  /**
   * True when the large and the full size differ for this stage, so that both get a button.
   */
  showFixedLargeSize: boolean;
  /**
   * Required here, though StageHeaderProps lets it be null or left out: StageHeader settles the
   * number first.
   */
  width: number;
}

/** The stage header of the editor. */
export function EditorBar(props: Props) {
  const { isStageWindowAutoFit = false, showFixedLargeSize, showStageWindowAutoFitButton, vm, width } = props;
  const { dispatch } = useEditorStore();
  const intl = useIntl();
  // Without a size in the store, large counts as chosen. If the large button is not offered
  // either, no size looks selected.
  const stageSizeMode = useEditorState((state) => state.zorbelGui.stageSize.stageSize) ?? "large";
  const isPlayerOnly = useEditorState((state) => state.zorbelGui.mode.isPlayerOnly);
  const isWindowFullScreen = useEditorState((state) => state.zorbelGui.pq.isWindowFullScreen);
  const isSmall = width < NARROW;
  // The subscription has to stay on the left of `&&`, because a hook must run at each render. A
  // stage in its own window does not count as hidden, whatever the flag says.
  const isHidden = useSyncExternalStore(stageHidden.subscribe, stageHidden.get) && !showStageWindowAutoFitButton;

  // No size looks selected while the stage is hidden, although the store still remembers one.
  const sizeButton = (size: "small" | "large" | "full", icon: ToggleButton["icon"]): ToggleButton => ({
    handleClick: () => {
      // Choosing a size also clears the hidden flag, even when it is the size already in the
      // store.
      stageHidden.set(false);
      dispatch(setStageSizeMode(size));
    },
    icon,
    iconClassName: styles.stageButtonIcon,
    isSelected: stageSizeMode === size && !isHidden,
    title: intl.formatMessage(messages[size]),
  });
  const sizes = [sizeButton("small", smallStageIcon)];
  if (showFixedLargeSize) sizes.push(sizeButton("large", largeStageIcon));
  // Without a large size, full takes over the large picture. While the window fills the screen
  // full is dropped, which can leave small as the only button.
  if (!isWindowFullScreen) sizes.push(sizeButton("full", showFixedLargeSize ? fullStageIcon : largeStageIcon));

  // A fourteenth of the bar, within bounds: 480 gives 34.3 and is cut to 34, while 240 gives 17.1
  // and is raised to 24, or to 20 when a third size needs room.
  const buttonWidth = clamp(width / 14, showFixedLargeSize ? BUTTON.leastOfMany : BUTTON.least, BUTTON.most);
  // The sizes with one that an add-on puts among them, and those for the window and the full screen, each after a gap.
  const singles = Number(!!showStageWindowAutoFitButton) + Number(!isStageWindowAutoFit);
  // Each single button adds 4 pixels for its gap. Two sizes, full screen alone and buttons of 24
  // pixels need (2 + 1 + 1) * 24 + 4 = 100. Only the small variant uses this as its minimum width.
  const leastRoom = (sizes.length + 1 + singles) * buttonWidth + singles * 4;

  // The minimum width includes the borders, so a stage of 480 asks for 482. A hidden stage sets
  // none, which lets the bar shrink. The stylesheet receives the button width as a custom
  // property.
  return (
    <Box
      className={classNames(styles.stageHeaderWrapper, showStageWindowAutoFitButton && styles.inWindow)}
      style={
        {
          minWidth: isHidden ? undefined : width + STAGE_BORDERS,
          "--stage-button-width": `${buttonWidth}px`,
        } as CSSProperties
      }
    >
      <Box className={styles.stageMenuWrapper}>
        <Controls isSmall={isSmall} vm={vm} />
        <div
          className={classNames(styles.stageSizeRow, isSmall && styles.isSmall)}
          style={isSmall ? { minWidth: leastRoom } : undefined}
        >
          {!isPlayerOnly && (
            <div className={styles.stageSizeToggleGroup}>
              <CoordinateControls isSmall={isSmall} vm={vm} />
              <ToggleButtons buttons={sizes} className={styles.sizes} />
            </div>
          )}
          {showStageWindowAutoFitButton && (
            <StageButton
              alt={intl.formatMessage(messages.autoFit)}
              icon={autoFitIcon}
              pressed={isStageWindowAutoFit}
              onClick={() => props.onToggleStageWindowAutoFit?.()}
            />
          )}
          {!isStageWindowAutoFit && <FullScreenButton isFullScreen={false} />}
        </div>
      </Box>
    </Box>
  );
}
