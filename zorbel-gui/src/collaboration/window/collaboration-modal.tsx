/*
 * Draws one of four views inside a single modal, chosen by the phase of the connection: the form
 * for joining or creating a room, the two waiting views, and the room with its members. Data comes
 * down through one props object that is handed whole to the chosen view, and clicks go back up
 * through the callbacks in it. Nothing about the room is kept here, so a view changes only when
 * its owner passes new props. The one state held locally is the short-lived success label of the
 * copy button.
 */
import pencilSvg from "lucide-static/icons/pencil.svg?raw";
import { type ReactNode, useEffect, useId, useState } from "react";
import { FormattedMessage, type MessageDescriptor, useIntl } from "react-intl";
import { AccentButton } from "#widgets/buttons/accent-button.tsx";
import { PlainButton } from "#widgets/buttons/plain-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { Modal } from "#widgets/dialogs/modal.tsx";
import { Checkbox } from "#widgets/fields/checkbox.tsx";
import { BufferedInput } from "#widgets/fields/index.ts";
import { greyIcon } from "#widgets/icons/index.ts";
import { ThemedImage } from "#widgets/icons/themed-image.tsx";
import { Spinner } from "#widgets/progress/spinner.tsx";
import { isDesktop } from "../../lib/is-desktop.ts";
import type { Member, RoomPrivacy } from "../messages.ts";
import type { JoinRequest } from "../room/host-stay.ts";
import type { Phase } from "../room/stay.ts";
import styles from "./collaboration-modal.module.css";
import type { RoomOperations } from "./collaboration-modal-container.tsx";
import { messages } from "./messages.ts";
import { inLanguage } from "./room-texts.ts";

/**
 * Made once when the module loads, so that renders share one image source. The `?raw` import gives
 * the SVG as text, which is what goes into `greyIcon`.
 */
const pencilIcon = greyIcon(pencilSvg);

/**
 * The two operations are left out of `RoomOperations` because they are declared anew below without
 * parameters. The buttons call them bare, so the owner has to supply whatever else they need, such
 * as the room's id.
 */
interface Props extends Omit<RoomOperations, "onCreateRoom" | "onJoinRoom"> {
  /**
   * While this is null it matches no member, so `RoomStep` marks no row as the user's own and
   * shows no host controls.
   */
  currentUserId: string | null;
  error: string | null;
  hasServer: boolean;
  joinRequests: JoinRequest[];
  members: Member[];
  phase: Phase;
  privacy: RoomPrivacy;
  /**
   * The heading of `RoomStep` shows this one. The text of the join field travels separately as
   * `typedRoomId`.
   */
  roomId: string;
  /** In the field for a room's id: a code or an address. */
  typedRoomId: string;
  username: string;
  onCancelConnection: () => void;
  onClose: () => void;
  onCreateRoom: () => void;
  onJoinRoom: () => void;
  onTypeRoomId: (text: string) => void;
}

/**
 * The `Record` over `Phase` makes the compiler demand a view for each phase. The table can stand
 * above the functions because function declarations are hoisted. It also keeps the component
 * identities fixed between renders; built anew inside the component from inline functions, they
 * would make React remount the view each time.
 */
const steps: Record<Phase, (props: Props) => ReactNode> = {
  out: JoinStep,
  connecting: ConnectingStep,
  waiting: WaitingStep,
  in: RoomStep,
};

/** The collaboration window: the way into a room, and the room. */
export function CollaborationModal(props: Props) {
  // It needs a capital letter, or JSX would take it for an HTML tag. When the phase changes, React
  // sees another component type, unmounts the old view and drops its local state.
  const Step = steps[props.phase];
  return (
    <Modal
      className={styles.modalContent}
      contentLabel={useIntl().formatMessage(messages.title)}
      id="collaborationModal"
      steady
      onRequestClose={props.onClose}
    >
      <div className={styles.body}>
        <Step {...props} />
      </div>
    </Modal>
  );
}

/**
 * Called as a plain function and not used as a tag. It passes no `values`, so messages with a
 * placeholder use `FormattedMessage` directly.
 */
const Text = (message: MessageDescriptor) => <FormattedMessage {...message} />;

/**
 * Renders nothing while the error is null. The text goes through `inLanguage` at each render, so
 * an error already on display follows a change of language. The `alert` role has screen readers
 * announce it when it appears.
 */
function ErrorText({ error }: { error: string | null }) {
  const { messages: texts } = useIntl();
  return (
    error && (
      <p className={styles.error} role="alert">
        {inLanguage(error, texts)}
      </p>
    )
  );
}

/**
 * Without a server both the join and the create button are disabled, but the username can still be
 * changed. `onJoinRoom` gets no id: the field hands its text to the owner through `onTypeRoomId`,
 * and the owner must have it before joining.
 */
function JoinStep(props: Props) {
  const { error, hasServer, typedRoomId, username, onChangeUsername, onCreateRoom, onJoinRoom, onTypeRoomId } = props;
  const intl = useIntl();
  // Ties the label to the input with an id that is unique on the page.
  const field = useId();
  return (
    <>
      <div>
        <h2 className={styles.room}>{Text(messages.title)}</h2>
        <div className={styles.row}>
          <span className={styles.name}>
            <FormattedMessage {...messages.currentUsername} values={{ username: <bdi>{username}</bdi> }} />
          </span>
          <button
            aria-label={intl.formatMessage(messages.changeUsername)}
            className={styles.iconButton}
            title={intl.formatMessage(messages.changeUsername)}
            type="button"
            onClick={onChangeUsername}
          >
            <ThemedImage draggable={false} src={pencilIcon} />
          </button>
        </div>
      </div>
      {!hasServer && <p className={styles.notice}>{Text(messages.noServer)}</p>}
      <section className={styles.section}>
        <h2>{Text(messages.joinTitle)}</h2>
        <label htmlFor={field}>{Text(messages.roomId)}</label>
        <div className={styles.row}>
          <BufferedInput
            autoComplete="off"
            className={styles.field}
            id={field}
            placeholder={intl.formatMessage(messages.enterRoomId)}
            spellCheck={false}
            value={typedRoomId}
            onSubmit={onTypeRoomId}
          />
          <AccentButton disabled={!hasServer} small onClick={onJoinRoom}>
            {Text(messages.joinRoom)}
          </AccentButton>
        </div>
        <ErrorText error={error} />
      </section>
      <section className={styles.section}>
        <h2>{Text(messages.createTitle)}</h2>
        <p className={styles.help}>{Text(isDesktop() ? messages.createDescriptionById : messages.createDescription)}</p>
        <div className={styles.row}>
          <PlainButton className={styles.button} disabled={!hasServer} onClick={onCreateRoom}>
            {Text(messages.createRoom)}
          </PlainButton>
        </div>
      </section>
    </>
  );
}

/**
 * Cancelling here calls `onCancelConnection`, whereas `WaitingStep` calls `onCancelRequest`; the
 * two are separate operations and can't be swapped. An error can show beside the spinner, since
 * the phase alone decides which view is up.
 */
function ConnectingStep({ error, onCancelConnection }: Props) {
  return (
    <div className={styles.waiting}>
      <Spinner className={styles.spinner} large level="primary" />
      <p>{Text(messages.connecting)}</p>
      <ErrorText error={error} />
      <PlainButton className={styles.button} onClick={onCancelConnection}>
        {Text(messages.cancel)}
      </PlainButton>
    </div>
  );
}

function WaitingStep({ error, onCancelRequest }: Props) {
  return (
    <div className={styles.waiting}>
      <h2>{Text(messages.waitingApproval)}</h2>
      <p className={styles.help}>{Text(messages.pendingApprovalDescription)}</p>
      <PlainButton className={styles.button} onClick={onCancelRequest}>
        {Text(messages.cancelRequest)}
      </PlainButton>
      <ErrorText error={error} />
    </div>
  );
}

/**
 * The sections for join requests and privacy appear for the host alone, and the requests only if
 * there are some. An `error` in the props isn't shown in this phase.
 */
function RoomStep(props: Props) {
  const { currentUserId, members, roomId, onCopyRoomUrl, onLeaveRoom } = props;
  // The role is read from the member list, so it follows the list if the host changes. With
  // members a (host) and b, user a gets true and a kick button on b's row only; user b gets false,
  // because a fails the id test and b the host test.
  const isHost = members.some(({ id, isHost }) => isHost && id === currentUserId);
  return (
    <>
      <div>
        <h2 className={styles.room}>
          <FormattedMessage {...messages.connectedRoom} values={{ roomId: <bdi>{roomId}</bdi> }} />
        </h2>
        <p className={styles.status}>
          <FormattedMessage {...messages.status} values={{ userCount: members.length }} />
        </p>
      </div>
      <section className={styles.section}>
        <h2>{Text(messages.connectedUsers)}</h2>
        <ul className={styles.list}>
          {members.map((member) => (
            <MemberRow
              isOwn={member.id === currentUserId}
              key={member.id}
              member={member}
              onKick={isHost && member.id !== currentUserId ? () => props.onKickUser(member.id) : null}
            />
          ))}
        </ul>
      </section>
      {isHost && props.joinRequests.length > 0 && <RequestSection {...props} />}
      {isHost && <PrivacySection {...props} />}
      <div className={styles.endRow}>
        <CopyButton onCopy={onCopyRoomUrl} />
        <PlainButton className={classNames(styles.button, styles.danger)} onClick={onLeaveRoom}>
          {Text(messages.leaveRoom)}
        </PlainButton>
      </div>
    </>
  );
}

/**
 * In milliseconds.
 */
const TIME_OF_SUCCESS = 2000;

/**
 * Shows the success label only if `onCopy` resolves to true; on false the usual label stays.
 * `aria-live` has screen readers read out the changed label.
 */
function CopyButton({ onCopy }: { onCopy: () => Promise<boolean> }) {
  const [isCopied, setCopied] = useState(false);
  // Runs when `isCopied` changes: turning true starts the timer, and its end turns the label back.
  // The cleanup stops the timer if the button goes away first, for example when the user leaves
  // the room within the two seconds.
  useEffect(() => {
    if (!isCopied) return undefined;
    const timer = setTimeout(() => setCopied(false), TIME_OF_SUCCESS);
    return () => clearTimeout(timer);
  }, [isCopied]);
  return (
    <AccentButton className={styles.low} small onClick={async () => setCopied(await onCopy())}>
      <span aria-live="polite">
        {Text(isCopied ? messages.copied : isDesktop() ? messages.copyRoomId : messages.copyRoomUrl)}
      </span>
    </AccentButton>
  );
}

/**
 * A null `onKick` means no kick button, so the caller decides who can be removed. `bdi` keeps a
 * name written right to left from reordering the badges next to it.
 */
function MemberRow({ isOwn, member, onKick }: { isOwn: boolean; member: Member; onKick: (() => void) | null }) {
  return (
    <li className={classNames(styles.person, isOwn && styles.own)}>
      <bdi className={styles.name}>{member.username}</bdi>
      {member.isHost && <span className={styles.badge}>{Text(messages.host)}</span>}
      {isOwn && <span className={styles.badge}>{Text(messages.you)}</span>}
      {onKick && (
        <PlainButton className={classNames(styles.button, styles.danger)} onClick={onKick}>
          {Text(messages.kick)}
        </PlainButton>
      )}
    </li>
  );
}

/**
 * The answer buttons pass only the request's id. A row goes away when the owner passes a list
 * without it, not on the click itself.
 */
function RequestSection({ joinRequests, onApprove, onDeny }: Props) {
  return (
    <section className={styles.section}>
      <h2 className={styles.requests}>
        <FormattedMessage {...messages.pendingRequests} values={{ count: joinRequests.length }} />
      </h2>
      <ul className={styles.list}>
        {joinRequests.map(({ id, username }) => (
          <li className={styles.person} key={id}>
            <bdi className={styles.name}>{username}</bdi>
            <AccentButton className={styles.low} small onClick={() => onApprove(id)}>
              {Text(messages.approve)}
            </AccentButton>
            <PlainButton className={classNames(styles.button, styles.danger)} onClick={() => onDeny(id)}>
              {Text(messages.deny)}
            </PlainButton>
          </li>
        ))}
      </ul>
    </section>
  );
}

/**
 * The order counts: it is the order of the checkboxes, and the first entry is the fallback in
 * `PrivacySection`. `as const` keeps the literal types, so `onChangePrivacy` receives "public" or
 * "private" and not just a string.
 */
const privacies = [
  {
    privacy: "public",
    title: messages.publicRoom,
    explanation: messages.publicRoomDesc,
    choice: messages.makePublic,
  },
  {
    privacy: "private",
    title: messages.privateRoom,
    explanation: messages.privateRoomDesc,
    choice: messages.makePrivate,
  },
] as const;

/**
 * The two checkboxes act as one choice, since both derive `checked` from the current privacy. With
 * "private", the second is ticked and the card shows the private texts; a click on the first calls
 * `onChangePrivacy("public")`, and the tick follows the `privacy` prop.
 */
function PrivacySection({ privacy: current, onChangePrivacy }: Props) {
  // `find` may return undefined as far as the compiler knows, so the public entry stands in for a
  // value that isn't in the table.
  const { title, explanation } = privacies.find(({ privacy }) => privacy === current) ?? privacies[0];
  return (
    <section className={styles.section}>
      <h2>{Text(messages.roomPrivacySettings)}</h2>
      <div className={styles.card}>
        <strong>{Text(title)}</strong>
        <span className={styles.help}>{Text(explanation)}</span>
      </div>
      <div className={styles.row}>
        {privacies.map(({ choice, privacy }) => (
          <label className={styles.choice} key={privacy}>
            <Checkbox checked={privacy === current} onChange={() => onChangePrivacy(privacy)} />
            {Text(choice)}
          </label>
        ))}
      </div>
    </section>
  );
}
