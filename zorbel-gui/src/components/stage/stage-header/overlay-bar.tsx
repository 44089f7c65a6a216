/*
 * Draws the bar used when the stage fills the window, with the run controls on the left side of
 * the markup and up to three extras after them. The mode in the store and the query of the page's
 * address decide which extras appear: the editor link and the settings button need an embedded
 * page, the full screen button does not. The inner row takes the width of the shown stage, so the
 * controls line up with the picture.
 */
import type { MouseEvent } from "react";
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import type { VirtualMachine } from "#runtime/vm.ts";
import { classNames } from "#widgets/class-names.ts";
import { Box } from "#widgets/layout/box.tsx";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { openSettingsModal } from "../../../reducers/modals.ts";
import { Controls } from "../controls/controls.tsx";
import { FullScreenButton } from "./full-screen-button.tsx";
import { settingsIcon } from "./icons.ts";
import { StageButton } from "./stage-button.tsx";
import styles from "./stage-header.module.css";

const messages = defineMessages({
  settings: {
    id: "pq.openAdvanced",
    defaultMessage: "Open advanced settings",
    description: "Button of an embedded stage",
  },
});

/**
 * The DOM types do not know the prefixed property, hence the optional addition.
 */
type PrefixedDocument = Document & { webkitFullscreenEnabled?: boolean };
/**
 * Either flag is enough. This guards only entering: in full screen the button stays, as the way
 * out.
 */
const mayEnterFullScreen = () =>
  document.fullscreenEnabled || Boolean((document as PrefixedDocument).webkitFullscreenEnabled);

interface Props {
  vm: VirtualMachine;
  /** Of the stage as shown. */
  width: number;
}

/** The stage header across the top of the window, in full screen and in embedded use. */
export function OverlayBar({ vm, width }: Props) {
  const { dispatch } = useEditorStore();
  const intl = useIntl();
  const { isEmbedded, isFullScreen } = useEditorState((state) => state.zorbelGui.mode);
  // For the settings button the name alone counts, so a bare `?settings-button` is enough.
  const query = new URLSearchParams(window.location.search);
  // Null only when the parameter is absent; an empty value still yields the link.
  const projectUrl = query.get("project_url");

  return (
    <Box className={classNames(styles.stageHeaderWrapperOverlay, isEmbedded && styles.embedded)}>
      <Box className={styles.stageMenuWrapper} style={{ width }}>
        <Controls vm={vm} />
        <div className={styles.fullscreenButtonsRow}>
          {isEmbedded && projectUrl !== null && <EditorLink projectUrl={projectUrl} />}
          {isEmbedded && query.has("settings-button") && (
            <StageButton
              alt={intl.formatMessage(messages.settings)}
              icon={settingsIcon}
              onClick={() => dispatch(openSettingsModal())}
            />
          )}
          {(isFullScreen || mayEnterFullScreen()) && <FullScreenButton isFullScreen={isFullScreen} />}
        </div>
      </Box>
    </Box>
  );
}

function EditorLink({ projectUrl }: { projectUrl: string }) {
  // Reading the query decoded the value, so it must be encoded again. Otherwise an `&` inside the
  // project's address would end the parameter early; `a?b=1&c=2` becomes `a%3Fb%3D1%26c%3D2`.
  const address = `editor?project_url=${encodeURIComponent(projectUrl)}`;
  const handleClick = (event: MouseEvent) => {
    // Without this the browser would follow the link as well and open the editor twice.
    event.preventDefault();
    window.open(address, "_blank", "noopener,noreferrer");
  };
  return (
    <a className={styles.editorLink} href={address} rel="noopener noreferrer" target="_blank" onClick={handleClick}>
      <FormattedMessage
        defaultMessage="Open in Editor"
        description="Link of an embedded project"
        id="pq.stageHeader.openInEditor"
      />
    </a>
  );
}
