import { defineMessages, useIntl } from "react-intl";
import { useEditorStore } from "../../../lib/store-hooks.ts";
import { setFullScreen } from "../../../reducers/mode.ts";
import { enterFullScreenIcon, exitFullScreenIcon } from "./icons.ts";
import { StageButton } from "./stage-button.tsx";

const messages = defineMessages({
  title: {
    id: "gui.stageHeader.fullscreenControl",
    defaultMessage: "Full Screen Control",
    description: "Title of the button that enters or leaves full screen",
  },
});

interface Props {
  alt: string;
  isFullScreen: boolean;
}

/** Enters full screen, or leaves it. */
export function FullScreenButton({ alt, isFullScreen }: Props) {
  const { dispatch } = useEditorStore();
  const intl = useIntl();
  return (
    <StageButton
      alt={alt}
      icon={isFullScreen ? exitFullScreenIcon : enterFullScreenIcon}
      title={intl.formatMessage(messages.title)}
      onClick={() => dispatch(setFullScreen(!isFullScreen))}
    />
  );
}
