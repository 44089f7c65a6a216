/*
 * Renders the prompt with which the block editor asks for a name and, for new variables and lists,
 * for scope and cloud storage. The choices are controlled by the owner: each input reports a
 * change and shows what comes back in the props. The name field is the exception, as it keeps its
 * own text and merely reports it. Which notes and options appear follows from the flags of the
 * question, and the cloud choice also restricts the scope.
 */
import type { ChangeEventHandler, KeyboardEventHandler } from "react";
import { FormattedMessage } from "react-intl";
import { addresses, BRAND } from "#distribution/product.ts";
import { classNames } from "#widgets/class-names.ts";
import { Modal } from "#widgets/dialogs/modal.tsx";
import styles from "#widgets/dialogs/prompt.module.css";
import { PromptButtons } from "#widgets/dialogs/prompt-buttons.tsx";
import { Box } from "#widgets/layout/box.tsx";
import { CLOUD_VARIABLE_WARNING_LIMIT } from "../../../lib/cloud-limits.ts";
import type { PropertiesQuestion } from "../../../lib/editor-hooks/code.ts";
import { isDesktop } from "../../../lib/is-desktop.ts";

/** What the block editor wants to know. */
export interface PromptQuestion {
  /**
   * For the stage there is no scope to choose, so a note takes the place of the two radio buttons.
   */
  isStage: boolean;
  label: string;
  /** Of a variable that is there already. */
  properties?: PropertiesQuestion | null;
  /**
   * Besides the checkbox, this lets the hint from properties appear on the stage; for sprites that
   * hint does not depend on it.
   */
  showCloudOption: boolean;
  /**
   * Chooses between the words for lists and for variables in the stage's note. It has no effect
   * for sprites.
   */
  showListMessage: boolean;
  /** False for messages and for renaming. */
  showVariableOptions: boolean;
  title: string;
  onCancel: () => void;
}

interface Props extends PromptQuestion {
  /**
   * When false, the cloud checkbox is greyed out and shown without a tick, even if cloudSelected
   * is true.
   */
  canAddCloudVariable: boolean;
  /**
   * Disables "For this sprite only". The view does not move the choice itself, so the owner must
   * set globalSelected along with this; otherwise the disabled button is the one that looks
   * chosen.
   */
  cloudSelected: boolean;
  /**
   * Read when the field is first drawn. Later changes do not reach it, and the owner learns the
   * current text through onChange. The text is selected on focus, so typing replaces it.
   */
  defaultValue: string;
  globalSelected: boolean;
  hasTyped: boolean;
  isAddingCloudVariableZorbelSafe: boolean;
  onChange: ChangeEventHandler<HTMLInputElement>;
  onCloudChange: ChangeEventHandler<HTMLInputElement>;
  /**
   * Called for keys pressed in the name field, the radio buttons and the checkbox, but not on the
   * dialog's buttons; there, a key such as Enter would otherwise act twice.
   */
  onKeyDown: KeyboardEventHandler;
  onOk: () => void;
  /**
   * The value of the event's target is "global" or "local".
   */
  onScopeChange: ChangeEventHandler<HTMLInputElement>;
}

/**
 * If showVariableOptions is false, just the label, the name field and the buttons remain, whatever
 * the other flags say. Otherwise the order is hint, scope, cloud checkbox, cloud notes.
 */
export function VariablePromptView(props: Props) {
  return (
    <Modal
      className={styles.modalContent}
      contentLabel={props.title}
      holdsWork={props.hasTyped}
      id="promptModal"
      onRequestClose={props.onCancel}
    >
      <Box
        className={styles.body}
        // In all fields. Buttons press themselves.
        onKeyDown={(event) => event.target instanceof HTMLInputElement && props.onKeyDown(event)}
      >
        <Box className={styles.label}>{props.label}</Box>
        <input
          aria-label={props.label}
          autoFocus
          className={styles.variableNameTextInput}
          defaultValue={props.defaultValue}
          name={props.label}
          onChange={props.onChange}
          onFocus={(event) => event.target.select()}
        />
        {props.showVariableOptions && (
          <>
            {props.properties && (!props.isStage || props.showCloudOption) && (
              <div className={props.properties.hintClassName}>{props.properties.hint}</div>
            )}
            {props.isStage ? <StageNote isList={props.showListMessage} /> : <ScopeOptions {...props} />}
            {props.showCloudOption && <CloudOption {...props} />}
            {props.cloudSelected && <CloudNotes {...props} />}
          </>
        )}
        <PromptButtons onCancel={props.onCancel} onOk={props.onOk} />
      </Box>
    </Modal>
  );
}

function StageNote({ isList }: { isList: boolean }) {
  return (
    <div className={styles.infoMessage}>
      {isList ? (
        <FormattedMessage
          defaultMessage="This list will be available to all sprites."
          description="A new list while the stage is selected"
          id="gui.gui.listPromptAllSpritesMessage"
        />
      ) : (
        <FormattedMessage
          defaultMessage="This variable will be available to all sprites."
          description="A new variable while the stage is selected"
          id="gui.gui.variablePromptAllSpritesMessage"
        />
      )}
    </div>
  );
}

/**
 * Both radio buttons need the same name to form one group for the arrow keys. Their ticks come
 * from one boolean, so exactly one is on.
 */
function ScopeOptions({ cloudSelected, globalSelected, onScopeChange }: Props) {
  return (
    <Box className={styles.optionsRow}>
      <label>
        <input
          checked={globalSelected}
          name="variableScopeOption"
          type="radio"
          value="global"
          onChange={onScopeChange}
        />
        <FormattedMessage
          defaultMessage="For all sprites"
          description="Whom a new variable is for"
          id="gui.gui.variableScopeOptionAllSprites"
        />
      </label>
      <label className={classNames(cloudSelected && styles.disabledLabel)}>
        <input
          checked={!globalSelected}
          disabled={cloudSelected}
          name="variableScopeOption"
          type="radio"
          value="local"
          onChange={onScopeChange}
        />
        <FormattedMessage
          defaultMessage="For this sprite only"
          description="Whom a new variable is for"
          id="gui.gui.variableScopeOptionSpriteOnly"
        />
      </label>
    </Box>
  );
}

function CloudOption({ canAddCloudVariable, cloudSelected, onCloudChange }: Props) {
  return (
    <Box className={classNames(styles.cloudOption, !canAddCloudVariable && styles.disabledLabel)}>
      <label>
        <input
          checked={cloudSelected && canAddCloudVariable}
          disabled={!canAddCloudVariable}
          type="checkbox"
          onChange={onCloudChange}
        />
        <FormattedMessage
          defaultMessage="Cloud variable (stored on server)"
          description="Makes a new variable a cloud variable"
          id="gui.gui.cloudVariableOption"
        />
      </label>
    </Box>
  );
}

/**
 * Made once when the module loads, and a plain text if this distribution has no address for the
 * packager. Either form can fill the {packager} placeholder, since react-intl accepts elements as
 * values.
 */
const packagerName = `${BRAND} Packager`;
const packager = addresses.packager ? (
  <a href={addresses.packager} rel="noopener noreferrer" target="_blank">
    {packagerName}
  </a>
) : (
  packagerName
);

/**
 * Shown while cloudSelected is true. The two notes are independent: a variable that can be added
 * but goes over the limit gets both, one within the limit just the note on how far it syncs. If
 * none can be added, that second note is left out.
 */
function CloudNotes({ canAddCloudVariable, isAddingCloudVariableZorbelSafe }: Props) {
  return (
    <>
      {!isAddingCloudVariableZorbelSafe && (
        <div className={styles.infoMessage}>
          <FormattedMessage
            defaultMessage="If you make this cloud variable, the project will exceed Zorbel's limit of {number} variables, and some variables will not function if you upload the project to Zorbel."
            description="More cloud variables than the platform allows"
            id="pq.zorbelUnsafeCloud"
            values={{ number: CLOUD_VARIABLE_WARNING_LIMIT }}
          />
        </div>
      )}
      {canAddCloudVariable && (
        <div className={styles.infoMessage}>
          {isDesktop() ? (
            <FormattedMessage
              defaultMessage="In the desktop app, cloud variables sync between all desktop app windows on this computer. Upload the project to Zorbel or use a tool like the {packager} for them to sync globally."
              description="How far cloud variables reach"
              id="pq.desktopCloud"
              values={{ packager }}
            />
          ) : (
            <FormattedMessage
              defaultMessage="Although you can create cloud variables, they won't work unless this project is uploaded to Zorbel or converted using a tool like the {packager}."
              description="How far cloud variables reach"
              id="pq.cantUseCloud"
              values={{ packager }}
            />
          )}
        </div>
      )}
    </>
  );
}
