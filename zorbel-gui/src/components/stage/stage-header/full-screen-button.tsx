/*
 * One button serves both directions: the flag picks the picture and its text, and a click stores
 * the opposite of the flag. The state is not read from the store here, so the caller must pass the
 * one in force. EditorBar can pass a constant false because StageHeader swaps it for OverlayBar in
 * full screen.
 */
import { defineMessages, useIntl } from "react-intl";
import { useEditorStore } from "../../../lib/store-hooks.ts";
import { setFullScreen } from "../../../reducers/mode.ts";
import { enterFullScreenIcon, exitFullScreenIcon } from "./icons.ts";
import { StageButton } from "./stage-button.tsx";

/**
 * The title is the same in both directions; enter and exit become the picture's alternative text.
 */
const messages = defineMessages({
  title: {
    id: "gui.stageHeader.fullscreenControl",
    defaultMessage: "Full Screen Control",
    description: "Title of the button that enters or leaves full screen",
  },
  enter: {
    id: "gui.stageHeader.stageSizeFull",
    defaultMessage: "Enter full screen mode",
    description: "Button that shows the stage on the whole screen",
  },
  exit: {
    id: "gui.stageHeader.stageSizeUnFull",
    defaultMessage: "Exit full screen mode",
    description: "Button that leaves the full screen",
  },
});

/** Enters full screen, or leaves it. */
export function FullScreenButton({ isFullScreen }: { isFullScreen: boolean }) {
  const { dispatch } = useEditorStore();
  const intl = useIntl();
  return (
    <StageButton
      alt={intl.formatMessage(isFullScreen ? messages.exit : messages.enter)}
      icon={isFullScreen ? exitFullScreenIcon : enterFullScreenIcon}
      title={intl.formatMessage(messages.title)}
      onClick={() => dispatch(setFullScreen(!isFullScreen))}
    />
  );
}
