/*
 * Draws the bar that stays the same whichever tool is chosen: the costume's name, undo and redo,
 * and for vector drawings the arranging commands. Whether a command is possible is asked of the
 * drawing while rendering, not kept in the store, so the outermost component subscribes to the
 * selection and the undo state and its render carries the groups below along. Undo and redo join
 * the store's own steps with those the host reports. Where the bar lacks room, the commands for
 * front and back move into a dropdown.
 */
import { useRef, useState } from "react";
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { ThemedImage } from "#widgets/icons/themed-image.tsx";
import { editIcons } from "../../icons/edit-icons.ts";
import type { PaintHost } from "../../session/host.ts";
import { useSession } from "../../session/session.ts";
import { isVector } from "../../store/enums.ts";
import { isUntouched, shouldShowRedo, shouldShowUndo } from "../../store/undo.ts";
import { usePaint } from "../../store/use-paint.ts";
import { useHiddenLabels } from "../hidden-labels.ts";
import { useRoom } from "../use-room.ts";
import { ButtonGroup } from "../widgets/button-group.tsx";
import { Dropdown } from "../widgets/dropdown.tsx";
import { InputGroup } from "../widgets/input-group.tsx";
import { Label } from "../widgets/label.tsx";
import { LabeledIconButton } from "../widgets/labeled-icon-button.tsx";
import { PaintButton } from "../widgets/paint-button.tsx";
import { BufferedPaintInput } from "../widgets/paint-input.tsx";
import { type Command, edgeCommands, groupingCommands, stepCommands } from "./commands.ts";
import styles from "./fixed-tools.module.css";

const messages = defineMessages({
  costume: { id: "paint.paintEditor.costume", defaultMessage: "Costume", description: "Label of the costume's name" },
  undo: { id: "paint.paintEditor.undo", defaultMessage: "Undo", description: "Takes the last edit back" },
  redo: { id: "paint.paintEditor.redo", defaultMessage: "Redo", description: "Does again what was taken back" },
  more: { id: "paint.paintEditor.more", defaultMessage: "More", description: "Menu of further commands" },
});

/**
 * The callback is taken at the first input and kept until the field loses focus, so a name begun
 * for one costume still goes to that one when the props change meanwhile. A submit without any
 * input before it calls nothing.
 */
function CostumeName({ name = "", onUpdateName, hasCaption, zoomLevelId }: PaintHost & { hasCaption: boolean }) {
  const { formatMessage } = useIntl();
  /** Another costume can be opened while a name is typed, as when an import ends. The name is not for that one. */
  const rename = useRef<typeof onUpdateName | null>(null);
  const field = (
    <BufferedPaintInput
      aria-label={formatMessage(messages.costume)}
      className={styles.costumeInput}
      // What is being typed stays with its sprite.
      key={zoomLevelId}
      onBlur={() => {
        // Forgetting the callback here lets the next edit pick up the one that belongs to the
        // costume shown by then.
        rename.current = null;
      }}
      onInput={() => {
        // The ??= matters: a plain assignment would swap in a newer callback at the next
        // keystroke, and the typed name would go to another costume.
        rename.current ??= onUpdateName;
      }}
      onSubmit={(typed: string) => rename.current?.(typed)}
      type="text"
      value={name}
    />
  );
  // Without the caption the field still has its name for screen readers, from the aria-label.
  return hasCaption ? <Label text={formatMessage(messages.costume)}>{field}</Label> : field;
}

function UndoButtons() {
  const session = useSession();
  const { formatMessage } = useIntl();
  const undo = usePaint((paint) => paint.undo);
  // The host may hold steps from before or after those in the store, which is why both buttons
  // look at two sources.
  const { hasEarlierSteps, hasLaterSteps } = session.host();
  const canUndo = shouldShowUndo(undo) || hasEarlierSteps;
  // Later steps of the host count only while the store's undo state is untouched. With nothing to
  // redo in the store, later steps at the host and an edit made since, the button is disabled.
  const canRedo = shouldShowRedo(undo) || (hasLaterSteps && isUntouched(undo));
  return (
    <ButtonGroup>
      <PaintButton
        className={classNames(styles.buttonGroupButton, canRedo && styles.modNoEndBorder)}
        disabled={!canUndo}
        onClick={session.onUndo}
        title={formatMessage(messages.undo)}
      >
        <ThemedImage
          alt={formatMessage(messages.undo)}
          className={styles.buttonGroupButtonIcon}
          draggable={false}
          src={editIcons.undo}
        />
      </PaintButton>
      <PaintButton
        className={classNames(styles.buttonGroupButton, canRedo && styles.modStartBorder)}
        disabled={!canRedo}
        onClick={session.onRedo}
        title={formatMessage(messages.redo)}
      >
        <ThemedImage
          alt={formatMessage(messages.redo)}
          className={styles.buttonGroupButtonIcon}
          draggable={false}
          src={editIcons.redo}
        />
      </PaintButton>
    </ButtonGroup>
  );
}

/**
 * Has no subscription to the selection of its own and relies on its parent rendering again.
 * Wrapping it in a memo would freeze the disabled state of the buttons, because its props stay the
 * same when the selection changes.
 */
function CommandGroup({ className, commands }: { className?: string; commands: Command[] }) {
  const session = useSession();
  const { formatMessage } = useIntl();
  const hidden = useHiddenLabels();
  return (
    <InputGroup className={className}>
      {commands.map(({ title, icon, isPossible, run }) => (
        <LabeledIconButton
          disabled={!isPossible()}
          hideLabel={hidden.all}
          imgSrc={icon}
          key={title.id}
          onClick={() => run(session)}
          title={formatMessage(title)}
        />
      ))}
    </InputGroup>
  );
}

/** In narrow windows: the commands that have no room in the bar. */
function MoreMenu({ commands }: { commands: Command[] }) {
  // Running an entry leaves the open state alone, so the menu closes by its toggle or by an action
  // outside it.
  const session = useSession();
  const rtl = usePaint((paint) => paint.layout.rtl);
  const [isOpen, setOpen] = useState(false);
  // Built anew at each render, whether open or not, so that the entries' disabled state follows
  // the drawing while the menu is open.
  const entries = (
    <InputGroup className={styles.modContextMenu} rtl={rtl}>
      {commands.map(({ title, icon, isPossible, run }) => (
        <PaintButton
          className={classNames(styles.modMenuItem, !isPossible() && styles.modDisabled)}
          disabled={!isPossible()}
          key={title.id}
          onClick={() => run(session)}
        >
          <ThemedImage className={styles.menuItemIcon} draggable={false} src={icon} />
          <FormattedMessage {...title} />
        </PaintButton>
      ))}
    </InputGroup>
  );
  return (
    <InputGroup>
      <Dropdown
        fadeTime={20}
        className={styles.modUnselect}
        isOpen={isOpen}
        onOuterAction={() => setOpen(false)}
        onToggle={() => setOpen(!isOpen)}
        popoverContent={entries}
      >
        <FormattedMessage {...messages.more} />
      </Dropdown>
    </InputGroup>
  );
}

/** What is at hand with every tool. */
export function FixedTools({ host }: { host: PaintHost }) {
  // Decides whether the arranging commands appear at all; the name and the undo buttons are there
  // for every format.
  const format = usePaint((paint) => paint.format);
  // The commands ask the drawing what they can do, and these two say when it may have changed.
  usePaint((paint) => paint.selectedItems);
  // The value is dropped on purpose, as the subscription is what counts. A change of stacking
  // order need not change the selection, and then the line above alone would leave the buttons in
  // their old state.
  usePaint((paint) => paint.undo);
  // Too little room affects just the caption of the name and the place of the front and back
  // commands. Grouping and single steps stay in the bar.
  const { hasFullBar, hasCaption } = useRoom(host);
  return (
    <div className={styles.row}>
      <InputGroup className={styles.costumeName}>
        <CostumeName {...host} hasCaption={hasCaption} />
      </InputGroup>
      <InputGroup>
        <UndoButtons />
      </InputGroup>
      {isVector(format) && (
        <>
          <CommandGroup className={styles.modDashedBorder} commands={groupingCommands} />
          <CommandGroup className={styles.modDashedBorder} commands={stepCommands} />
          {hasFullBar ? (
            <CommandGroup className={styles.row} commands={edgeCommands} />
          ) : (
            <MoreMenu commands={edgeCommands} />
          )}
        </>
      )}
    </div>
  );
}
