/*
 * Shows a dialog with two text fields and turns their texts into a slider's range. The fields keep
 * their own text and are read through refs when the user confirms, so typing draws nothing again.
 * Confirming calls either onOk or onCancel, and the dialog does not close itself: its owner must
 * take it away in both cases.
 */
import { type KeyboardEvent, useRef } from "react";
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import { readRange, type SliderRange } from "#runtime/stage/monitors/slider-range.ts";
import { readTypedNumber } from "#runtime/util/digits.ts";
import { Modal } from "#widgets/dialogs/modal.tsx";
import styles from "#widgets/dialogs/prompt.module.css";
import { PromptButtons } from "#widgets/dialogs/prompt-buttons.tsx";
import { Box } from "#widgets/layout/box.tsx";

const messages = defineMessages({
  title: { id: "gui.sliderModal.title", defaultMessage: "Change slider range", description: "Title of a dialog" },
  min: { id: "gui.sliderModal.min", defaultMessage: "Minimum value", description: "Field of the slider's range" },
  max: { id: "gui.sliderModal.max", defaultMessage: "Maximum value", description: "Field of the slider's range" },
  cancel: { id: "gui.sliderPrompt.cancel", defaultMessage: "Cancel", description: "Leaves the dialog" },
  ok: { id: "gui.sliderPrompt.ok", defaultMessage: "OK", description: "Confirms the dialog" },
});

interface Props {
  /**
   * Decides how the first values are written: 100 as "100" if true, 0.5 as "0.50" if false. The
   * range given to onOk has its own flag, read from the texts.
   */
  isDiscrete?: boolean;
  maxValue?: number;
  minValue?: number;
  onCancel: () => void;
  onOk: (range: SliderRange) => void;
}

/** Asks for the range of a monitor's slider. Texts that are no numbers change nothing. */
export function SliderPrompt({ isDiscrete = true, maxValue = 100, minValue = 0, onCancel, onOk }: Props) {
  const intl = useIntl();
  const min = useRef<HTMLInputElement>(null);
  const max = useRef<HTMLInputElement>(null);

  const handleOk = () => {
    const read = (field: typeof min) => readTypedNumber(field.current!.value, intl.locale);
    // The order of the fields does not matter: 10 as minimum and 1 as maximum give the range from
    // 1 to 10. An empty field gives null, which ends like a cancel.
    const range = readRange(read(min), read(max));
    if (range) onOk(range);
    else onCancel();
  };
  const field = (name: "min" | "max", ref: typeof min, value: number) => (
    <label>
      <Box className={styles.label}>
        <FormattedMessage {...messages[name]} />
      </Box>
      <input
        autoFocus={name === "min"}
        className={styles.variableNameTextInput}
        defaultValue={value.toFixed(isDiscrete ? 0 : 2)}
        dir="auto"
        name={intl.formatMessage(messages[name])}
        pattern="-?[0-9]*(\.[0-9]+)?"
        ref={ref}
        type="text"
        onFocus={(event) => event.target.select()}
        onKeyDown={(event: KeyboardEvent) => {
          // While an input method is composing, Enter accepts its suggestion and must not confirm
          // the dialog.
          if (event.key === "Enter" && !event.nativeEvent.isComposing) handleOk();
        }}
      />
    </label>
  );

  return (
    <Modal
      className={styles.modalContent}
      contentLabel={intl.formatMessage(messages.title)}
      id="sliderPrompt"
      onRequestClose={onCancel}
    >
      <Box className={styles.body}>
        {field("min", min, minValue)}
        {field("max", max, maxValue)}
        <PromptButtons cancelText={messages.cancel} okText={messages.ok} onCancel={onCancel} onOk={handleOk} />
      </Box>
    </Modal>
  );
}
