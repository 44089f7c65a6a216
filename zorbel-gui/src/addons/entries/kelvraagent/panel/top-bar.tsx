/*
 * Draws the row at the top of the agent's window, with the history switch, the model choice, the
 * export and the settings. It keeps no state: what is shown comes from the props, and presses go
 * back through their callbacks. The export is the exception, as it is started right here with the
 * session.
 */
import copy from "lucide-static/icons/copy.svg?raw";
import hideChats from "lucide-static/icons/panel-left-close.svg?raw";
import showChats from "lucide-static/icons/panel-left-open.svg?raw";
import settings from "lucide-static/icons/settings.svg?raw";
import { exportConversation } from "../chat/export.ts";
import type { ChatSession, FlattenedModel } from "../chat/types.ts";
import { Icon } from "../icon.tsx";
import { msg } from "../texts.ts";
import { ModelSelector } from "./model-selector.tsx";
import styles from "./shell.module.css";

interface Props {
  /**
   * Affects just the icon of the history switch: in a compact window it stays the one for showing,
   * even while the history is shown. The label and the expanded state still follow the history.
   */
  isCompact: boolean;
  isHistoryShown: boolean;
  onToggleHistory: () => void;
  models: readonly FlattenedModel[];
  currentModel: FlattenedModel | null;
  onSelectModel: (id: string) => void;
  /**
   * Undefined while there is no conversation to show; the export then gets an empty list of
   * messages.
   */
  session: ChatSession | undefined;
  onOpenSettings: () => void;
}

export function TopBar(props: Props) {
  const { isCompact, isHistoryShown, session } = props;
  // Names what a press will do, not what is there now: a history that is shown gives the text for
  // hiding it.
  const history = msg(isHistoryShown ? "window.hide-history" : "window.show-history");
  // Called as a plain function and not used as a component. A component defined in here would be a
  // new type at each render, and React would build its buttons anew.
  const button = (text: string, tip: string, icon: string, onClick: () => void) => (
    <button type="button" aria-label={text} className={styles.secondaryButton} title={tip} onClick={onClick}>
      <Icon drawing={icon} />
      <span className={styles.buttonText}>{text}</span>
    </button>
  );
  return (
    <header className={styles.topBar}>
      <div className={styles.topBarMain}>
        <div className={styles.topBarLeft}>
          <button
            type="button"
            aria-expanded={isHistoryShown}
            aria-label={history}
            className={styles.iconButton}
            title={history}
            onClick={props.onToggleHistory}
          >
            <Icon drawing={isHistoryShown && !isCompact ? hideChats : showChats} className={styles.directed} />
          </button>
          <div className={styles.workspaceTitle}>
            <strong>KelvraAgent</strong>
            <span>{msg("window.subtitle")}</span>
          </div>
        </div>
        <div className={styles.topBarCenter}>
          <ModelSelector models={props.models} current={props.currentModel} onSelect={props.onSelectModel} />
        </div>
        <div className={styles.topBarActions}>
          {button(msg("window.export-chat"), msg("window.export-chat-tip"), copy, () => {
            // Not waited for, so the bar stays usable meanwhile.
            void exportConversation(session ?? { messages: [] });
          })}
          {button(msg("window.settings"), msg("window.settings"), settings, props.onOpenSettings)}
        </div>
      </div>
    </header>
  );
}
