/*
 * Renders the dialog in which a custom block gets its inputs, labels and warp setting. It holds no
 * state: the cards, the checkbox and the buttons call back to the owner, which changes the block
 * and passes new props down. The block itself is not drawn by React here; the owner receives an
 * empty element through componentRef and fills it. Cancel and closing the dialog both end in
 * onCancel.
 */
import type { Ref } from "react";
import { defineMessages, FormattedMessage, type MessageDescriptor, useIntl } from "react-intl";
import { Modal } from "#widgets/dialogs/modal.tsx";
import { PromptButtons } from "#widgets/dialogs/prompt-buttons.tsx";
import { Checkbox } from "#widgets/fields/checkbox.tsx";
import styles from "./custom-procedures.module.css";
import { type Addition, OptionIcon } from "./option-icon.tsx";

/**
 * Both input cards have the same title, "Add an input", under separate ids, so a translation can
 * tell them apart. In English it is the second line, textType or booleanType, that shows which is
 * which.
 */
const messages = defineMessages({
  title: {
    id: "gui.customProcedures.myblockModalTitle",
    defaultMessage: "Make a Block",
    description: "Title of the dialog for custom blocks",
  },
  addText: {
    id: "gui.customProcedures.addAnInputNumberText",
    defaultMessage: "Add an input",
    description: "Card that adds a slot for numbers or texts to a custom block",
  },
  textType: {
    id: "gui.customProcedures.numberTextType",
    defaultMessage: "number or text",
    description: "What the new slot takes",
  },
  addBoolean: {
    id: "gui.customProcedures.addAnInputBoolean",
    defaultMessage: "Add an input",
    description: "Card that adds a slot for conditions to a custom block",
  },
  booleanType: {
    id: "gui.customProcedures.booleanType",
    defaultMessage: "boolean",
    description: "What the new slot takes: something that is true or false",
  },
  addLabel: {
    id: "gui.customProcedures.addALabel",
    defaultMessage: "Add a label",
    description: "Card that adds a text to a custom block",
  },
  cancel: {
    id: "gui.customProcedures.cancel",
    defaultMessage: "Cancel",
    description: "Leaves the custom block as it was",
  },
  ok: { id: "gui.customProcedures.ok", defaultMessage: "OK", description: "Makes or changes the custom block" },
});

interface Props {
  /**
   * React must not get children for this element, since the owner's workspace lives in it.
   */
  componentRef: Ref<HTMLDivElement>;
  /**
   * Goes to the Modal as holdsWork. Nothing here works it out, so the owner has to keep it
   * current.
   */
  hasChanged: boolean;
  /**
   * The checkbox shows this value and keeps none of its own: after onToggleWarp the owner must
   * pass the flipped value, or the tick stays as it was.
   */
  warp: boolean;
  onAddBoolean: () => void;
  onAddLabel: () => void;
  onAddTextNumber: () => void;
  onCancel: () => void;
  onOk: () => void;
  /**
   * Runs when the dialog's body scrolls, which moves the workspace to another place on the screen.
   */
  onScroll: () => void;
  onToggleWarp: () => void;
}

/** The "Make a Block" dialog around the workspace with the block that is being made. */
export function CustomProceduresModal(props: Props) {
  return (
    <Modal
      className={styles.modalContent}
      contentLabel={useIntl().formatMessage(messages.title)}
      holdsWork={props.hasChanged}
      id="customProceduresModal"
      onRequestClose={props.onCancel}
    >
      <div className={styles.body} onScroll={props.onScroll}>
        <div className={styles.workspace} ref={props.componentRef} />
        <div className={styles.optionsRow}>
          <OptionCard
            addition="text"
            title={messages.addText}
            type={messages.textType}
            onClick={props.onAddTextNumber}
          />
          <OptionCard
            addition="boolean"
            title={messages.addBoolean}
            type={messages.booleanType}
            onClick={props.onAddBoolean}
          />
          <OptionCard addition="label" title={messages.addLabel} onClick={props.onAddLabel} />
        </div>
        <label className={styles.checkboxRow}>
          <Checkbox checked={props.warp} onChange={props.onToggleWarp} />
          <FormattedMessage
            defaultMessage="Run without screen refresh"
            description="Lets a custom block finish before the stage is drawn again"
            id="gui.customProcedures.runWithoutScreenRefresh"
          />
        </label>
        <PromptButtons cancelText={messages.cancel} okText={messages.ok} onCancel={props.onCancel} onOk={props.onOk} />
      </div>
    </Modal>
  );
}

interface CardProps {
  addition: Addition;
  title: MessageDescriptor;
  /**
   * Left out for labels, which take no value; the card then has no second line.
   */
  type?: MessageDescriptor;
  onClick: () => void;
}

/**
 * The type is "button" because a button's default is to submit a form around it. The icon is
 * hidden from screen readers, so title and type have to say everything.
 */
function OptionCard({ addition, title, type, onClick }: CardProps) {
  return (
    <button className={styles.optionCard} type="button" onClick={onClick}>
      <OptionIcon addition={addition} />
      <span className={styles.optionTitle}>
        <FormattedMessage {...title} />
      </span>
      {type && (
        <span>
          <FormattedMessage {...type} />
        </span>
      )}
    </button>
  );
}
