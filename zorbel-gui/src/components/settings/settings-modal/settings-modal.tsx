/*
 * Builds two settings dialogs on one shared frame. One takes rows from the tables of switches and
 * adds a few of its own; the other lists its rows directly. The rows read and change the store or
 * the vm themselves, so no values pass through the dialogs and there is no step that saves. Some
 * rows depend on the situation: embedding, the custom UI, or the presence of a debug service.
 * Closing runs from the frame through onClose to an action in the store.
 */
import type { ReactNode } from "react";
import { defineMessages, FormattedMessage, type MessageDescriptor, useIntl } from "react-intl";
import { Modal } from "#widgets/dialogs/modal.tsx";
import { editorWindowsOf } from "../../../containers/editor-windows/editor-windows.ts";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { closeKelvraSettingsModal, closeSettingsModal, openToolboxLayoutModal } from "../../../reducers/modals.ts";
import { ButtonSetting } from "./button-setting.tsx";
import { CustomStageSizeSetting } from "./custom-stage-size-setting.tsx";
import { EditorBackgroundSetting } from "./editor-background-setting.tsx";
import { ExtensionDebugServerSetting, hasExtensionDebugService } from "./extension-debug-server-setting.tsx";
import styles from "./settings-modal.module.css";
import { SwitchSetting } from "./switch-setting.tsx";
import { compilerSwitch, customUISwitch, featuredSwitches, limitSwitches, type Switch } from "./switches.ts";

/**
 * The ids are the keys under which translations are found, and the default text is used where
 * there is none. Renaming an id therefore cuts a message off from its existing translations.
 */
const messages = defineMessages({
  title: { id: "pq.settingsModal.title", defaultMessage: "Advanced Settings", description: "Title of the dialog" },
  kelvraTitle: {
    id: "pq.settingsModal.kelvraTitle",
    defaultMessage: "{BRAND} Settings",
    description: "Title of the dialog",
  },
  featured: { id: "pq.settingsModal.featured", defaultMessage: "Featured", description: "Heading" },
  removeLimits: { id: "pq.settingsModal.removeLimits", defaultMessage: "Remove Limits", description: "Heading" },
  dangerZone: { id: "pq.settingsModal.dangerZone", defaultMessage: "Danger Zone", description: "Heading" },
  kelvra: { id: "pq.settingsModal.kelvra", defaultMessage: "{BRAND}", description: "Heading" },
  extensionDebugging: {
    id: "pq.settingsModal.extensionDebugging",
    defaultMessage: "Kelvra VScode Toolbox",
    description: "Heading",
  },
  backgroundSettings: {
    id: "pq.settingsModal.backgroundSettings",
    defaultMessage: "Background Settings",
    description: "Heading",
  },
});

/** How the open project runs. What is changed here is in force at once. */
export function AdvancedSettingsModal() {
  const { dispatch } = useEditorStore();
  // When embedded, the dialog leaves out the custom stage size and the button that stores the
  // settings in the project. The compiler switch between them stays.
  const isEmbedded = useEditorState((state) => state.zorbelGui.mode.isEmbedded);
  return (
    <SettingsModal id="settingsModal" title={messages.title} onClose={() => dispatch(closeSettingsModal())}>
      <SettingsSectionHeader heading={messages.featured} />
      {switchRows(featuredSwitches)}
      <SettingsSectionHeader heading={messages.removeLimits} />
      {switchRows(limitSwitches)}
      <SettingsSectionHeader heading={messages.dangerZone} />
      {!isEmbedded && <CustomStageSizeSetting />}
      <SwitchSetting setting={compilerSwitch} />
      {!isEmbedded && <StoreProjectOptionsButton />}
    </SettingsModal>
  );
}

/** The editor's own settings, which hold for all projects. */
export function KelvraSettingsModal() {
  const { dispatch } = useEditorStore();
  // This is the field that the switch in this dialog sets. Subscribing to it makes the button for
  // the window positions come and go while the dialog stays open.
  const customUI = useEditorState((state) => state.zorbelGui.pq.customUI);
  const handleClose = () => dispatch(closeKelvraSettingsModal());
  // Whether there is a debug service is asked while rendering, and nothing here subscribes to the
  // answer. A service that turns up later is shown only once something else renders the dialog
  // again. Heading and row share one condition, so no heading is left without its row.
  return (
    <SettingsModal id="kelvraSettingsModal" title={messages.kelvraTitle} onClose={handleClose}>
      <SettingsSectionHeader heading={messages.kelvra} />
      <SwitchSetting setting={customUISwitch} />
      <CustomizeToolboxButton />
      {customUI && <ResetWindowCoefficientsButton />}
      {hasExtensionDebugService() && (
        <>
          <SettingsSectionHeader heading={messages.extensionDebugging} />
          <ExtensionDebugServerSetting />
        </>
      )}
      <SettingsSectionHeader heading={messages.backgroundSettings} />
      <EditorBackgroundSetting />
    </SettingsModal>
  );
}

interface SettingsModalProps {
  children: ReactNode;
  id: string;
  /**
   * Passed untranslated; the frame formats it, so its callers need no intl of their own.
   */
  title: MessageDescriptor;
  /**
   * The frame holds no state about being open. The caller has to record the closing in the store.
   */
  onClose: () => void;
}

function SettingsModal({ children, id, title, onClose }: SettingsModalProps) {
  // Gives a plain string for the label, where FormattedMessage, as used in the section headings,
  // would give an element.
  const contentLabel = useIntl().formatMessage(title);
  return (
    <Modal className={styles.modalContent} contentLabel={contentLabel} id={id} steady onRequestClose={onClose}>
      <div className={styles.body}>{children}</div>
    </Modal>
  );
}

function SettingsSectionHeader({ heading }: { heading: MessageDescriptor }) {
  // The divider has no content; its look comes from the style sheet alone.
  return (
    <div className={styles.header}>
      <FormattedMessage {...heading} />
      <div className={styles.divider} />
    </div>
  );
}

/**
 * A function that returns an array, not a component, so React needs a key for each row. The slug
 * serves as that key and must therefore differ between the switches of one table.
 */
const switchRows = (switches: Switch[]) =>
  switches.map((setting) => <SwitchSetting key={setting.slug} setting={setting} />);

function StoreProjectOptionsButton() {
  // Subscribed to, so that a click reaches the vm of the latest rendering. No options are passed
  // along with the call: what is stored comes from the vm and is not gathered from the rows above.
  const vm = useEditorState((state) => state.zorbelGui.vm);
  return (
    <ButtonSetting
      help={
        <FormattedMessage
          defaultMessage="Stores the selected settings in the project so they will be automatically applied when {BRAND} loads this project. Warp timer and disable compiler will not be saved."
          description="Explains the button"
          id="pq.settingsModal.storeProjectOptionsHelp"
        />
      }
      label={
        <FormattedMessage
          defaultMessage="Store settings in project"
          description="Button"
          id="pq.settingsModal.storeProjectOptions"
        />
      }
      onClick={() => vm.storeProjectOptions()}
    />
  );
}

function CustomizeToolboxButton() {
  // The click sends only the action that opens the other dialog; it does not close this one
  // itself.
  const { dispatch } = useEditorStore();
  return (
    <ButtonSetting
      help={
        <FormattedMessage
          defaultMessage="Choose which default blocks appear in the toolbox and create your own colored groups."
          description="Explains the button"
          id="pq.settingsModal.customizeToolboxHelp"
        />
      }
      label={
        <FormattedMessage
          defaultMessage="Customize Toolbox"
          description="Button"
          id="pq.settingsModal.customizeToolbox"
        />
      }
      onClick={() => dispatch(openToolboxLayoutModal())}
    />
  );
}

function ResetWindowCoefficientsButton() {
  // The store itself is needed here, not just its dispatch, because the windows are looked up by
  // it. The lookup waits for the click, so drawing the button does not touch them.
  const store = useEditorStore();
  return (
    <ButtonSetting
      help={
        <FormattedMessage
          defaultMessage="Resets all draggable window positions and sizes to their default values. This will restore the stage and sprites windows to their initial layout."
          description="Explains the button"
          id="pq.settingsModal.resetWindowCoefficientsHelp"
        />
      }
      label={
        <FormattedMessage
          defaultMessage="Reset Window Coefficients"
          description="Button"
          id="pq.settingsModal.resetWindowCoefficients"
        />
      }
      onClick={() => editorWindowsOf(store).reset()}
    />
  );
}
