/*
 * Draws the dialog that tells the user why projects can't run here. Three checks each add their
 * own part to the body: whether generated code compiles, which unsupported userscripts are found,
 * and whether the renderer is supported. They don't depend on each other, so several parts can
 * stand together, and if none applies only the picture and the title are left. Whether the dialog
 * is needed at all is decided by whoever mounts it.
 */
import monitorX from "lucide-static/icons/monitor-x.svg?raw";
import { useState } from "react";
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import { AccentButton } from "#widgets/buttons/accent-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { DialogWindow } from "#widgets/dialogs/dialog-window.tsx";
import modalStyles from "#widgets/dialogs/modal.module.css";
import { whiteIcon } from "#widgets/icons/index.ts";
import { Box } from "#widgets/layout/box.tsx";
import {
  canCompileGeneratedCode,
  findUnsupportedUserscripts,
  isRendererSupported,
} from "../../../lib/browser-support.ts";
import styles from "./browser-modal.module.css";

const messages = defineMessages({
  label: {
    id: "gui.unsupportedBrowser.label",
    defaultMessage: "Browser is not supported",
    description: "Title of the dialog that blocks the editor",
  },
  desktopLabel: {
    id: "pq.browserModal.desktopTitle",
    defaultMessage: "System is not supported",
    description: "Title of the dialog that blocks the editor",
  },
});

/**
 * Made once when the module loads, from the raw SVG text, so that every drawing hands the same
 * source to the image.
 */
const illustration = whiteIcon(monitorX);

interface Props {
  isRtl: boolean;
  /**
   * Doubles as the switch between desktop app and browser. If it is given, the title speaks of the
   * system and the graphics hint gets a settings button; if not, the hint is about browsers and
   * drivers.
   */
  onClickDesktopSettings?: () => void;
}

/** Blocks the editor where projects cannot run. Nothing closes it. */
export function BrowserModal({ isRtl, onClickDesktopSettings }: Props) {
  // The initializer function makes the search run on mounting and not on each drawing, so the list
  // stays as first found. Each message is also the key of its paragraph, so two equal ones would
  // clash.
  const [userscripts] = useState(() => findUnsupportedUserscripts());
  const label = useIntl().formatMessage(onClickDesktopSettings ? messages.desktopLabel : messages.label);
  return (
    <DialogWindow
      className={classNames(modalStyles.modalContent, styles.modalContent)}
      label={label}
      overlayClassName={modalStyles.modalOverlay}
    >
      <div dir={isRtl ? "rtl" : "ltr"}>
        <Box className={styles.illustration}>
          <img alt="" draggable={false} src={illustration} />
        </Box>
        <Box className={styles.body}>
          <h2 className={styles.title}>{label}</h2>
          {/* These texts are English in every language. */}
          {!canCompileGeneratedCode() && (
            <p dir="ltr">
              {
                "Unable to compile JavaScript with new Function(). This is most likely caused by an overly-strict Content-Security-Policy. The CSP must include 'unsafe-eval'."
              }
            </p>
          )}
          {userscripts.map((message) => (
            <p dir="ltr" key={message}>
              {message}
            </p>
          ))}
          {!isRendererSupported() && <GraphicsHelp onClickDesktopSettings={onClickDesktopSettings} />}
        </Box>
      </div>
    </DialogWindow>
  );
}

/**
 * The first paragraph shows in both cases, and the handler picks what follows it. Unlike the other
 * explanations these texts are translated, so they follow the direction set around the body. The
 * button calls the handler through an arrow function, which keeps the click event from reaching it
 * as an argument.
 */
function GraphicsHelp({ onClickDesktopSettings }: Pick<Props, "onClickDesktopSettings">) {
  return (
    <>
      <p>
        <FormattedMessage
          defaultMessage="{APP_NAME} requires WebGL, however your computer does not seem to support it. This is often a temporary error that can be fixed by restarting your computer."
          description="The stage cannot be drawn"
          id="pq.browserModal.webgl1"
        />
      </p>
      {onClickDesktopSettings ? (
        <>
          <p>
            <FormattedMessage
              defaultMessage={'You can also try toggling the "graphics acceleration" option in desktop settings:'}
              description="The stage cannot be drawn"
              id="pq.browserModal.webglDesktop"
            />
          </p>
          <div className={styles.desktopSettingsOuter}>
            <AccentButton className={styles.desktopSettingsInner} onClick={() => onClickDesktopSettings()}>
              <FormattedMessage
                defaultMessage="Open Desktop Settings"
                description="Button under the hint about graphics"
                id="pq.browserModal.desktopSettings"
              />
            </AccentButton>
          </div>
        </>
      ) : (
        <p>
          <FormattedMessage
            defaultMessage={
              'Use a recent version of Chrome, Firefox, or Safari, and ensure your graphics drivers are up to date. You can also try toggling the "graphics acceleration" or "hardware acceleration" option in your browser\'s settings.'
            }
            description="The stage cannot be drawn"
            id="pq.browserModal.webglBrowser"
          />
        </p>
      )}
    </>
  );
}
