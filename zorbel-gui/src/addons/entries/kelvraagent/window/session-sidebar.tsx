/*
 * Draws the column beside the agent's chats: the brand with the bridge switch and the help button,
 * the button for a new chat and a row for each session. Sessions, current id and the bridge's
 * condition come in as props and clicks go out through the callbacks, so the only state held here
 * is whether the help is open. Row clicks take a detour through a ref and one lasting object,
 * which lets the memoized rows skip renders that do not concern them.
 */
import help from "lucide-static/icons/ellipsis.svg?raw";
import plus from "lucide-static/icons/plus.svg?raw";
import cross from "lucide-static/icons/x.svg?raw";
import { memo, useMemo, useRef, useState } from "react";
import { addresses } from "#distribution/product.ts";
import { classNames } from "#widgets/class-names.ts";
import type { BridgeStatus } from "../bridge/tool-bridge.ts";
import type { ChatSession } from "../chat/types.ts";
import { Icon } from "../icon.tsx";
import { onFirstClick } from "../on-first-click.ts";
import styles from "../panel/shell.module.css";
import { msg } from "../texts.ts";

const NAME = "KelvraAgent";

interface Props {
  sessions: readonly ChatSession[];
  currentSessionId: string;
  onNewChat: () => void;
  onSelectSession: (id: string) => void;
  onDeleteSession: (id: string) => void;
  /** Not every session will be there after a restart. */
  isFull?: boolean;
  bridgeStatus?: BridgeStatus;
  bridgeEnabled?: boolean;
  bridgePort?: number;
  bridgeLastError?: string;
  onToggleBridge: () => void;
}

/**
 * Picks the switch's tooltip, first match first. Off wins over a status or an error that may still
 * be in the props, and connected wins over an error. With no error, or an empty one, the text is
 * the one about waiting. The port counts as 40202 when none was given.
 */
function bridgeTip({ bridgeEnabled, bridgeLastError, bridgePort = 40202, bridgeStatus }: Props): string {
  if (!bridgeEnabled) return msg("window.bridge-off");
  if (bridgeStatus === "connected") return msg("window.bridge-connected", { port: String(bridgePort) });
  return bridgeLastError || msg("window.bridge-waiting", { port: String(bridgePort) });
}

/** The conversations, and the switch that lets another program use the agent's tools. */
export function SessionSidebar(props: Props) {
  const { bridgeEnabled, bridgeStatus, currentSessionId, sessions } = props;
  const [isHelpShown, setHelpShown] = useState(false);
  const latest = useRef(props);
  // Written on each render. Without it the handlers below, which are made once, would go on
  // calling the callbacks of the first render.
  latest.current = props;
  // They stay the same, so that a reply that comes in draws no other row than its own.
  const acts = useMemo(
    (): Acts => ({
      open: (id) => latest.current.onSelectSession(id),
      delete: (id) => latest.current.onDeleteSession(id),
    }),
    [],
  );
  return (
    <aside className={styles.sidebar}>
      <header className={styles.sidebarHeader}>
        <div className={styles.sidebarBrand}>
          <span aria-hidden className={styles.sidebarBrandMark}>
            {NAME.slice(0, 2)}
          </span>
          <span className={styles.sidebarBrandText}>
            <strong className={styles.sidebarBrandTitle}>{NAME}</strong>
            <span className={styles.sidebarBrandSubtitle}>{msg("window.project-chats")}</span>
          </span>
        </div>
        <div className={styles.sidebarActions}>
          <button
            type="button"
            aria-label={msg("window.bridge-connect")}
            aria-pressed={Boolean(bridgeEnabled)}
            className={classNames(
              styles.bridgeButton,
              bridgeEnabled && styles.bridgeButtonEnabled,
              bridgeStatus === "connected" && styles.bridgeButtonConnected,
            )}
            title={bridgeTip(props)}
            onClick={props.onToggleBridge}
          >
            {msg("window.connect-skill")}
          </button>
          <button
            type="button"
            aria-expanded={isHelpShown}
            aria-label={msg("window.skill-help")}
            className={styles.skillHelpButton}
            title={msg("window.skill-help")}
            onClick={() => setHelpShown(!isHelpShown)}
          >
            <Icon drawing={help} />
          </button>
        </div>
      </header>
      {isHelpShown && <SkillHelp />}
      <button type="button" className={styles.sidebarNewChat} title={msg("window.new-chat")} onClick={props.onNewChat}>
        <Icon drawing={plus} className={styles.navIcon} />
        {msg("window.new-chat")}
      </button>
      <h3 className={styles.sidebarSectionLabel}>{msg("window.recent")}</h3>
      <div className={styles.historyList}>
        {!sessions.length && <p className={styles.historyEmpty}>{msg("window.no-chats")}</p>}
        {sessions.map(({ id, title }) => (
          <ChatRow key={id} acts={acts} id={id} isActive={id === currentSessionId} title={title} />
        ))}
      </div>
      {props.isFull && <p className={styles.storageFull}>{msg("window.storage-full")}</p>}
    </aside>
  );
}

/**
 * Both take the id, so one object serves the whole list; a closure for each row would be new on
 * each render.
 */
interface Acts {
  open: (id: string) => void;
  delete: (id: string) => void;
}

interface RowProps {
  id: string;
  title: string;
  isActive: boolean;
  acts: Acts;
}

/**
 * Memo compares the props one by one, and here they are two strings, a boolean and the lasting
 * acts object. When the current chat moves from one row to another, just these two get a changed
 * isActive and are drawn again. The two buttons are siblings, so a click on the cross does not
 * also open the chat.
 */
const ChatRow = memo(({ acts, id, isActive, title }: RowProps) => (
  <div className={classNames(styles.historyItem, isActive && styles.historyItemActive)}>
    <button
      type="button"
      aria-current={isActive}
      className={styles.historyItemMain}
      title={title}
      onClick={() => acts.open(id)}
    >
      <span className={styles.historyTitle} dir="auto">
        {title}
      </span>
    </button>
    <button
      type="button"
      aria-label={msg("window.delete-chat")}
      className={styles.deleteSessionButton}
      title={msg("window.delete-chat")}
      onClick={onFirstClick(() => acts.delete(id))}
    >
      <Icon drawing={cross} />
    </button>
  </div>
));
// Memo gets a nameless arrow function, so React's tools would have no name to show.
ChatRow.displayName = "ChatRow";

function SkillHelp() {
  // Without an address the sentence with the link is left out; the title and the text about the
  // skill remain.
  const address = addresses.agentSkill;
  // The placeholder is filled with itself, so that the translated sentence can be cut where the
  // link belongs: "See {link} first" gives "See " and " first". Each language can thus put the
  // link where its grammar wants it.
  const [before, after] = msg("window.skill-see", { link: "{link}" }).split("{link}");
  return (
    <div className={styles.skillHelpCard} role="note">
      <strong className={styles.skillHelpTitle}>{msg("window.skill-install")}</strong>
      {address && (
        <p className={styles.skillHelpText}>
          {before}
          <a href={address} rel="noreferrer" target="_blank">
            {address.replace(/^https?:\/\//, "")}
          </a>
          {after}
        </p>
      )}
      <p className={styles.skillHelpText}>{msg("window.skill-about")}</p>
    </div>
  );
}
