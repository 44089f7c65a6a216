/*
 * Shows the fonts dialog, which switches between three screens: the list of the project's fonts,
 * the form for a font of the computer and the form for a font file. One state value picks the
 * screen, and both forms get the same font manager and the same way back to the list. The forms
 * write to the manager themselves, and the list shows what useProjectFonts gives for that manager,
 * so nothing is handed back when a form closes.
 */
import fileSvg from "lucide-static/icons/file-type.svg?raw";
import monitorSvg from "lucide-static/icons/monitor.svg?raw";
import { type ReactNode, useCallback, useState } from "react";
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import { Modal } from "#widgets/dialogs/modal.tsx";
import { useProjectFonts } from "../../../lib/fonts/project-fonts.ts";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { closeFontsModal } from "../../../reducers/modals.ts";
import { AddCustomFont } from "./add-custom-font.tsx";
import { AddSystemFont } from "./add-system-font.tsx";
import { FONT_FILES } from "./font-file.ts";
import { FontListItem } from "./font-list-item.tsx";
import styles from "./fonts-modal.module.css";

const messages = defineMessages({
  title: { id: "pq.fonts.title", defaultMessage: "Fonts", description: "Title of the dialog" },
});

/**
 * The list is the empty string, which is falsy, and the dialog's close handler relies on that: on
 * the list it closes the dialog, on the other two it goes back. A new screen needs a value that is
 * not empty.
 */
type Screen = "" | "system" | "custom";

/** The fonts of the project: what it has, and two ways to add more. */
export function FontsModalContainer() {
  const { dispatch } = useEditorStore();
  const { fontManager } = useEditorState((state) => state.zorbelGui.vm.runtime);
  // A row's position in this array is what deleteFont gets, so the order has to be the manager's
  // own. Deleting the third row calls deleteFont(2); a sorted or filtered list would take out
  // another font.
  const fonts = useProjectFonts(fontManager);
  // The screens are mounted one at a time, so leaving a form throws away its name, file and
  // fallback, and opening it again starts afresh.
  const [screen, setScreen] = useState<Screen>("");
  // Used for two things: the forms call it once a font is added, and the dialog calls it when the
  // user backs out of a form.
  const showList = useCallback(() => setScreen(""), []);
  return (
    <Modal
      className={styles.modalContent}
      contentLabel={useIntl().formatMessage(messages.title)}
      id="fontModal"
      // From a screen that adds fonts it leads back to the list.
      onRequestClose={() => (screen ? showList() : dispatch(closeFontsModal()))}
    >
      <div className={styles.body}>
        {screen === "system" && <AddSystemFont fontManager={fontManager} onClose={showList} />}
        {screen === "custom" && <AddCustomFont fontManager={fontManager} onClose={showList} />}
        {screen === "" && (
          <>
            <div className={styles.openButtons}>
              <OpenButton
                icon={monitorSvg}
                onClick={() => setScreen("system")}
                title={
                  <FormattedMessage
                    defaultMessage="Add a system font"
                    description="Button of the fonts dialog"
                    id="pq.fonts.system1"
                  />
                }
              >
                <FormattedMessage
                  defaultMessage="May work in Zorbel, but will not appear correctly for everyone."
                  description="About fonts that are only named in the project"
                  id="pq.fonts.system2"
                />
              </OpenButton>
              <OpenButton
                icon={fileSvg}
                onClick={() => setScreen("custom")}
                title={
                  <FormattedMessage
                    defaultMessage="Add font from a file"
                    description="Button of the fonts dialog"
                    id="pq.fonts.custom1"
                  />
                }
              >
                <FormattedMessage
                  defaultMessage="Usually will not work in Zorbel. Supported formats: {formats}."
                  description="About fonts that are stored in the project"
                  id="pq.fonts.custom2"
                  values={{
                    formats: (
                      <bdi className={styles.formats} dir="ltr">
                        {FONT_FILES}
                      </bdi>
                    ),
                  }}
                />
              </OpenButton>
            </div>
            <p className={styles.listTitle}>
              {fonts.length > 0 ? (
                <FormattedMessage
                  defaultMessage="Installed fonts:"
                  description="Above the project's fonts"
                  id="pq.fonts.list"
                />
              ) : (
                <FormattedMessage
                  defaultMessage="No fonts added yet."
                  description="In place of the project's fonts"
                  id="pq.fonts.none"
                />
              )}
            </p>
            {fonts.map((font, index) => (
              <FontListItem font={font} key={font.name} onDelete={() => fontManager.deleteFont(index)} />
            ))}
          </>
        )}
      </div>
    </Modal>
  );
}

interface OpenButtonProps {
  children: ReactNode;
  /**
   * The markup of an SVG, not an address: it becomes part of the page without escaping. Pass a
   * drawing that is bundled with the program, as both uses above do, and no text that comes from a
   * project or a user.
   */
  icon: string;
  title: ReactNode;
  onClick: () => void;
}

function OpenButton({ children, icon, title, onClick }: OpenButtonProps) {
  return (
    <button className={styles.openButton} type="button" onClick={onClick}>
      {/* Drawn into the page, so that it has the colour of the text. */}
      {/* biome-ignore lint/security/noDangerouslySetInnerHtml: a drawing of our own */}
      <span aria-hidden="true" className={styles.openButtonIcon} dangerouslySetInnerHTML={{ __html: icon }} />
      <strong>{title}</strong>
      <span>{children}</span>
    </button>
  );
}
