/*
 * Draws the settings dialog over the agent's window: navigation on one side, and one section of
 * content chosen by local state. The agents, the theme and the agent being edited belong to the
 * caller; they come in as props, and changes go back through callbacks. Held here are the open
 * section and the name last saved, which is handed to the form. A press counts as one beside the
 * dialog when its target is the overlay itself, and it closes the dialog unless the form reports
 * an unfinished agent at that moment.
 */
import models from "lucide-static/icons/bot.svg?raw";
import appearance from "lucide-static/icons/contrast.svg?raw";
import importDrawing from "lucide-static/icons/folder-input.svg?raw";
import about from "lucide-static/icons/info.svg?raw";
import close from "lucide-static/icons/x.svg?raw";
import { useEffect, useState } from "react";
import { classNames } from "#widgets/class-names.ts";
import { useMediaQuery } from "#widgets/use-media-query.ts";
import { chooseFiles } from "../../../../lib/choose-files.ts";
import type { AgentConfig } from "../chat/types.ts";
import { Icon } from "../icon.tsx";
import { messageOf } from "../message-of.ts";
import { msg } from "../texts.ts";
import { AgentForm, hasUnfinishedAgent } from "./agent-form.tsx";
import { AgentList } from "./agent-list.tsx";
import styles from "./settings-center.module.css";

type ThemeMode = "light" | "dark";

/**
 * What the dialog shows and may ask for. It changes neither the agents nor the theme itself, so a
 * callback has an effect here once the caller passes new props.
 */
interface Props {
  agents: readonly AgentConfig[];
  /** Keys will be gone after a restart. */
  areKeysForgotten: boolean;
  /**
   * Null while no stored agent is being edited. Its id is also the key of the form, so another id
   * gives a new form with state of its own.
   */
  editingAgent: AgentConfig | null;
  onSaveAgent: (agent: AgentConfig) => void;
  onDeleteAgent: (id: string) => void;
  onExportAgent: (id: string) => void;
  /**
   * Has to reject when the file is refused: the rejection's text is what the user gets to see, and
   * a fulfilled promise leads to the list of agents.
   */
  onImportAgent: (file: File) => Promise<void>;
  /**
   * Called with an agent to begin editing it, and with null to end that.
   */
  onEditAgent: (agent: AgentConfig | null) => void;
  themeMode: ThemeMode;
  onThemeModeChange: (mode: ThemeMode) => void;
  /**
   * The close button calls this without a condition, a press on the overlay only while no agent is
   * unfinished.
   */
  onClose: () => void;
  /** The agent's window is small. */
  isCompact: boolean;
}

/** So little of a page that nothing may be given away at the edges. */
const SMALL_PAGE = "(max-width: 760px), (max-height: 560px)";

/**
 * The order here is the order of the buttons. Each key is also the end of three text names, as in
 * settings.nav-about, settings.title-about and settings.line-about, so a new section needs those
 * texts and a branch in the content below.
 */
const sections = { agents: models, appearance, about };
type Section = keyof typeof sections;

/** The agents, and the look of their window. */
export function SettingsCenter(props: Props) {
  const { editingAgent, onClose } = props;
  const isPageSmall = useMediaQuery(SMALL_PAGE);
  // Either a small window or a small page gives the compact look. The small page is kept apart as
  // well, because it alone adds the style that fills the page.
  const isCompact = props.isCompact || isPageSmall;
  const [section, setSection] = useState<Section>("agents");
  // Editing can begin from outside while another section is open, and the form exists in the
  // agents section alone. With null nothing happens, so the end of editing leaves the section as
  // it is. The effect runs when the agent changes, so the user can still go to another section
  // during editing.
  useEffect(() => {
    if (editingAgent) setSection("agents");
  }, [editingAgent]);
  // Kept here and not in the form, because a change of the form's key discards the form's state,
  // while this name has to outlast it.
  const [savedName, setSavedName] = useState<string | null>(null);

  const importAgent = async () => {
    const [file] = await chooseFiles("application/json,.json");
    // Without a chosen file there is nothing to report, so this ends silently. Of several files
    // the first counts.
    if (!file) return;
    try {
      // The section changes after the import has succeeded. A failure skips that line, so the user
      // stays where the import was started.
      await props.onImportAgent(file);
      setSection("agents");
    } catch (error) {
      // An error without a text of its own would give an empty alert, hence the general sentence.
      alert(messageOf(error) || msg("settings.import-failed"));
    }
  };

  return (
    <div
      className={classNames(styles.overlay, isCompact && styles.compact, isPageSmall && styles.filling)}
      // A press beside it slips easily, and what was entered would go with it.
      onPointerDown={({ currentTarget, target }) => target === currentTarget && !hasUnfinishedAgent() && onClose()}
    >
      <div aria-label={msg("settings.title")} className={styles.dialog} role="dialog">
        <div className={styles.navigation}>
          <div className={styles.title}>
            <strong>{msg("settings.title")}</strong>
            <span>{msg("settings.subtitle")}</span>
          </div>
          <nav aria-label={msg("settings.sections")}>
            {Object.entries(sections).map(([id, drawing]) => (
              <button
                key={id}
                aria-current={id === section}
                className={classNames(styles.section, id === section && styles.active)}
                type="button"
                onClick={() => setSection(id as Section)}
              >
                <Icon drawing={drawing} />
                {msg(`settings.nav-${id}`)}
              </button>
            ))}
          </nav>
          <div className={styles.end}>
            <button title={msg("settings.import-agent")} type="button" onClick={() => void importAgent()}>
              <Icon drawing={importDrawing} />
              <span>{msg("settings.import-agent")}</span>
            </button>
            <button title={msg("settings.close")} type="button" onClick={onClose}>
              <Icon drawing={close} />
              <span>{msg("settings.close")}</span>
            </button>
          </div>
        </div>
        <div className={styles.content}>
          <h2>{msg(`settings.title-${section}`)}</h2>
          <p className={styles.hint}>{msg(`settings.line-${section}`)}</p>
          {section === "agents" && (
            <>
              {props.areKeysForgotten && <p className={styles.warning}>{msg("settings.keys-forgotten")}</p>}
              <AgentForm
                key={editingAgent?.id ?? ""}
                editingAgent={editingAgent}
                savedName={savedName}
                onCancel={() => {
                  // The name of an earlier save would otherwise still be passed to the form after
                  // cancelling.
                  setSavedName(null);
                  props.onEditAgent(null);
                }}
                onSave={(agent) => {
                  // Set in the same event as the caller's change, so React draws both together.
                  setSavedName(agent.name);
                  props.onSaveAgent(agent);
                }}
              />
              <AgentList
                agents={props.agents}
                onDelete={props.onDeleteAgent}
                onEdit={props.onEditAgent}
                onExport={props.onExportAgent}
              />
            </>
          )}
          {section === "appearance" && <Appearance mode={props.themeMode} onChange={props.onThemeModeChange} />}
          {section === "about" && (
            <section className={styles.card}>
              <h3>{msg("settings.structure")}</h3>
              <p>{msg("settings.structure-parts")}</p>
              <p className={styles.hint}>{msg("settings.structure-note")}</p>
            </section>
          )}
        </div>
      </div>
    </div>
  );
}

/**
 * Holds no state: the pressed button follows from the mode that the caller passes. A press reports
 * its choice even when that mode is already in force.
 */
function Appearance({ mode, onChange }: { mode: ThemeMode; onChange: (mode: ThemeMode) => void }) {
  return (
    <section className={styles.card}>
      <h3>{msg("settings.theme")}</h3>
      <p className={styles.hint}>{msg("settings.theme-line")}</p>
      <div className={styles.fields}>
        {(["dark", "light"] as const).map((choice) => (
          <button
            key={choice}
            aria-pressed={choice === mode}
            className={classNames(styles.theme, choice === mode && styles.active)}
            type="button"
            onClick={() => onChange(choice)}
          >
            <strong>{msg(`settings.theme-${choice}`)}</strong>
            <span>{msg(`settings.theme-${choice}-about`)}</span>
          </button>
        ))}
      </div>
    </section>
  );
}
