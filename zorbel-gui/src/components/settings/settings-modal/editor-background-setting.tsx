/*
 * Lets the user pick a picture for the editor's background, choose where it shows, blur it and see
 * a preview. All parts read the same editorBackground record in the store and share no local
 * state, so a change made in one shows in the others. Target and blur are written by dispatching a
 * full copy of the record, while choosing and clearing the picture go through functions that take
 * the store itself.
 */
import type { ChangeEvent } from "react";
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import buttonStyles from "#widgets/buttons/accent-button.module.css";
import { AccentButton } from "#widgets/buttons/accent-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { BufferedInput } from "#widgets/fields/index.ts";
import { clearBackgroundImage, setBackgroundImage } from "../../../lib/editor-background/choose-image.ts";
import { EditorBackgroundTarget, getEditorBackgroundStyle } from "../../../lib/editor-background/editor-background.ts";
import { sharedMessages } from "../../../lib/shared-messages.ts";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { setEditorBackground } from "../../../reducers/pq.ts";
import { SettingWithHelp } from "./setting-with-help.tsx";
import styles from "./settings-modal.module.css";

/**
 * Keyed by the values of the enum. TargetField looks up a message here for each of them, so a new
 * target needs an entry.
 */
const targets = defineMessages({
  [EditorBackgroundTarget.BLOCKS]: {
    id: "pq.settingsModal.backgroundTarget.blocks",
    defaultMessage: "Blocks workspace",
    description: "Where the picture shows",
  },
  [EditorBackgroundTarget.WINDOW]: {
    id: "pq.settingsModal.backgroundTarget.window",
    defaultMessage: "NewUI window background",
    description: "Where the picture shows",
  },
  [EditorBackgroundTarget.BOTH]: {
    id: "pq.settingsModal.backgroundTarget.both",
    defaultMessage: "Both",
    description: "Where the picture shows",
  },
});

/** A picture of one's own behind the scripts. */
export function EditorBackgroundSetting() {
  // Null means that no picture is chosen. That alone decides whether the setting is active and
  // whether Clear can be pressed; target and blur do not count.
  const image = useEditorState((state) => state.zorbelGui.pq.editorBackground.image);
  return (
    <SettingWithHelp
      active={image !== null}
      help={
        <FormattedMessage
          defaultMessage="Choose a custom image for the blocks workspace background or for the area underneath NewUI windows. The image and blur amount are saved on this device."
          description="Help of a setting"
          id="pq.settingsModal.backgroundSettingsHelp"
        />
      }
      primary={
        <FormattedMessage
          defaultMessage="Editor Background"
          description="Setting"
          id="pq.settingsModal.backgroundEditor"
        />
      }
      secondary={
        <div className={styles.backgroundSettings}>
          <ImageButtons hasImage={image !== null} />
          <TargetField />
          <BlurField />
          <Preview />
        </div>
      }
    />
  );
}

/**
 * The file input sits inside a label styled as a button, so a click on the label opens the file
 * dialog.
 */
function ImageButtons({ hasImage }: { hasImage: boolean }) {
  const store = useEditorStore();
  const intl = useIntl();
  const handleBackgroundImageChange = ({ target }: ChangeEvent<HTMLInputElement>) => {
    // Must be read before the value is reset below, because the reset also empties the list of
    // files.
    const file = target.files?.[0];
    // Otherwise choosing the same file again would not count as a choice.
    target.value = "";
    // There is no file when the user leaves the dialog without a choice. The picture in use then
    // stays.
    if (!file) return;
    // Choosing a picture is asynchronous and may fail. The failure is reported with the file's
    // name; without the catch it would be an unhandled rejection that the user never sees.
    setBackgroundImage(store, file).catch(() =>
      alert(`${intl.formatMessage(sharedMessages.importError)} ${file.name}`),
    );
  };
  return (
    <div className={styles.backgroundControlsRow}>
      <label className={classNames(buttonStyles.accentButton, buttonStyles.small, styles.backgroundUploadButton)}>
        <FormattedMessage defaultMessage="Upload Image" description="Button" id="pq.settingsModal.backgroundUpload" />
        <input
          accept="image/*"
          className={styles.backgroundFileInput}
          type="file"
          onChange={handleBackgroundImageChange}
        />
      </label>
      <AccentButton
        className={styles.backgroundClearButton}
        disabled={!hasImage}
        small
        onClick={() => clearBackgroundImage(store)}
      >
        <FormattedMessage defaultMessage="Clear" description="Button" id="pq.settingsModal.backgroundClear" />
      </AccentButton>
    </div>
  );
}

/**
 * The select takes its value from the store, so it moves to a new target only after the dispatch
 * has gone through.
 */
function TargetField() {
  const { dispatch } = useEditorStore();
  const background = useEditorState((state) => state.zorbelGui.pq.editorBackground);
  // The spread keeps the image and blur, which a record holding only the target would lose. The
  // cast holds because the options below are made from the same enum.
  const handleBackgroundTargetChange = ({ target }: ChangeEvent<HTMLSelectElement>) =>
    dispatch(setEditorBackground({ ...background, target: target.value as EditorBackgroundTarget }));
  // The message is formatted through a child function, so that each option receives plain text as
  // its content while its value stays the enum's own, whatever the language.
  return (
    <label className={styles.backgroundField}>
      <FormattedMessage
        defaultMessage="Apply to"
        description="A choice of places follows"
        id="pq.settingsModal.backgroundTarget"
      />
      <select className={styles.backgroundSelect} value={background.target} onChange={handleBackgroundTargetChange}>
        {Object.values(EditorBackgroundTarget).map((target) => (
          <FormattedMessage {...targets[target]} key={target}>
            {(text) => <option value={target}>{text}</option>}
          </FormattedMessage>
        ))}
      </select>
    </label>
  );
}

/**
 * Offers the same number twice, as a slider for a rough choice and as a field for an exact one.
 * Both show the stored blur, so moving the slider to 12 also puts 12 in the field.
 */
function BlurField() {
  const { dispatch } = useEditorStore();
  const background = useEditorState((state) => state.zorbelGui.pq.editorBackground);
  // The slider calls this for each step while it is dragged, the field when it submits. Both must
  // pass a number, hence valueAsNumber in the slider's handler, as the input's plain value would
  // be text.
  const handleBackgroundBlurChange = (blur: number) => dispatch(setEditorBackground({ ...background, blur }));
  // Shared so that slider and field cannot drift apart in range or step.
  const bounds = { max: 40, min: 0, step: 1 };
  // A label names only the first control inside it, here the slider. The number field therefore
  // points to the text by its id, which must be unique on the page.
  return (
    <label className={styles.backgroundField}>
      <span id="blur-label">
        <FormattedMessage defaultMessage="Blur" description="Setting" id="pq.settingsModal.backgroundBlur" />
      </span>
      <div className={styles.backgroundBlurControl}>
        <input
          {...bounds}
          className={styles.backgroundBlurSlider}
          type="range"
          value={background.blur}
          onChange={({ target }) => handleBackgroundBlurChange(target.valueAsNumber)}
        />
        <BufferedInput
          {...bounds}
          aria-labelledby="blur-label"
          className={styles.backgroundBlurInput}
          type="number"
          value={background.blur}
          onSubmit={handleBackgroundBlurChange}
        />
        px
      </div>
    </label>
  );
}

/**
 * Takes its style from getEditorBackgroundStyle with the whole record, so it follows changes to
 * the blur as well as to the picture.
 */
function Preview() {
  const background = useEditorState((state) => state.zorbelGui.pq.editorBackground);
  if (background.image) {
    return (
      <div
        className={styles.backgroundPreview}
        style={getEditorBackgroundStyle(background, "--pq-settings-background")}
      />
    );
  }
  return (
    <div className={styles.backgroundEmptyPreview}>
      <FormattedMessage
        defaultMessage="No background image selected"
        description="Stands in place of the picture"
        id="pq.settingsModal.backgroundEmpty"
      />
    </div>
  );
}
