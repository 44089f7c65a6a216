/*
 * Holds the form in which an agent is added or edited, together with its account and its rows of
 * models. Edits go through change, which merges them into one draft and marks it as touched. An
 * effect copies touched drafts into a map outside the component, so they outlive it until they are
 * saved, cancelled or forgotten. Submitting turns the draft into an AgentConfig for onSave and
 * leaves the fields filled. Models fetched from the provider only serve as suggestions until one
 * is added as a row.
 */
import plus from "lucide-static/icons/plus.svg?raw";
import refresh from "lucide-static/icons/refresh-cw.svg?raw";
import trash from "lucide-static/icons/trash-2.svg?raw";
import { type FormEvent, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from "react";
import { classNames } from "#widgets/class-names.ts";
import type { AgentConfig, AgentModel } from "../chat/types.ts";
import { Icon } from "../icon.tsx";
import { modelsOf, newModelId } from "../stores/agent-records.ts";
import { findProvider, offeredProviders } from "../stores/providers.ts";
import { msg } from "../texts.ts";
import styles from "./settings-center.module.css";
import { useFetchedModels } from "./use-fetched-models.ts";

/**
 * Ties the datalist to the model id inputs, which name it in their list attribute.
 */
const SUGGESTIONS = "kelvraagent-fetched-models";
const newRow = (): AgentModel => ({ id: newModelId(), name: "My GPT-4o", modelId: "gpt-4o" });
const baseUrlOf = (provider: string): string => findProvider(provider)?.baseUrl ?? "";

/**
 * The fields as typed, not yet trimmed. An empty baseUrl is allowed here and is replaced by the
 * provider's own when the form is submitted.
 */
interface Draft {
  provider: string;
  name: string;
  baseUrl: string;
  apiKey: string;
  models: AgentModel[];
}

/**
 * A new agent starts with OpenAI, its address and one example row, so the list of models is not
 * empty. For an existing one, displayName stands in where name is missing or empty.
 */
function draftOf(agent: AgentConfig | null): Draft {
  if (!agent) return { provider: "openai", name: "", baseUrl: baseUrlOf("openai"), apiKey: "", models: [newRow()] };
  const { apiKey, baseUrl, displayName = "", name, provider } = agent;
  return { provider, name: name || displayName, baseUrl, apiKey, models: modelsOf(agent) };
}

/** What was begun and neither saved nor given up, by agent, as long as the settings are open. */
const unfinished = new Map<string | undefined, Draft>();
/**
 * Counts touched drafts of any agent, the new one included, whether or not its form is still on
 * the screen.
 */
export const hasUnfinishedAgent = (): boolean => unfinished.size > 0;
export const forgetUnfinishedAgents = (): void => unfinished.clear();

interface Props {
  /** Without one a new agent is made. */
  editingAgent: AgentConfig | null;
  /** The one that was saved last. */
  savedName: string | null;
  onSave: (agent: AgentConfig) => void;
  onCancel: () => void;
}

/** An agent with its account and models. */
export function AgentForm({ editingAgent, onCancel, onSave, savedName }: Props) {
  // Undefined for a new agent. The map takes that as a key too, so there is one unfinished new
  // agent at most.
  const id = editingAgent?.id;
  // An unfinished draft wins over the saved agent. The initialiser runs on mounting alone, so
  // showing another agent needs a form that is mounted anew, such as by a different key.
  const [draft, setDraft] = useState(() => unfinished.get(id) ?? draftOf(editingAgent));
  const fetched = useFetchedModels();
  const { apiKey, baseUrl, models, name, provider } = draft;
  // A draft taken from the map counts as touched from the start. Otherwise the effect below would
  // delete it right after the form opens.
  const [isTouched, setTouched] = useState(() => unfinished.has(id));
  // Merges into the latest state rather than into the draft of this render, so several changes in
  // one event add up. It also sets touched, which matters for the order of calls in submit.
  const change = (changed: Partial<Draft>) => {
    setDraft((last) => ({ ...last, ...changed }));
    setTouched(true);
  };
  // Runs after each change of the draft and keeps the map in step with it. An untouched form
  // leaves no entry, so merely opening an agent does not count as unfinished work.
  useEffect(() => {
    if (isTouched) unfinished.set(id, draft);
    else unfinished.delete(id);
  }, [draft, id, isTouched]);
  const form = useRef<HTMLFormElement>(null);
  useLayoutEffect(() => {
    // Its button may stand far below. A key that is missing is in view already.
    if (editingAgent?.apiKey) form.current?.scrollIntoView();
  }, [editingAgent]);
  // Quick hands would add the same agent again.
  const isJustSaved = savedName !== null && !editingAgent && !isTouched;
  // This id is that of the row and hides the agent's id outside. Rows are matched by it and not by
  // modelId, which may be empty or the same in two rows while someone types.
  const changeRow = (id: string, changed: Partial<AgentModel>) =>
    change({ models: models.map((model) => (model.id === id ? { ...model, ...changed } : model)) });

  // The address is replaced even if it was typed by hand, and becomes empty for a provider without
  // a known one. Models fetched before belong to the former provider and are dropped.
  const chooseProvider = (next: string) => {
    // A single row takes over the model the provider suggests, if it has one. With two or more
    // rows this is undefined, and spreading undefined changes nothing, so a list made by hand is
    // kept.
    const only = models.length === 1 ? findProvider(next)?.model : undefined;
    change({ provider: next, baseUrl: baseUrlOf(next), models: models.map((model) => ({ ...model, ...only })) });
    fetched.forget();
  };

  const changeKey = (key: string) => {
    change({ apiKey: key });
    // The draft of this render still has the old key, so the new one is passed along explicitly.
    fetched.fetchSoon({ ...draft, apiKey: key });
  };

  const addFetched = () => {
    const model = fetched.models.find(({ id }) => id === fetched.chosenId);
    // Adds nothing when no fetched model matches the choice or a row already has that modelId. The
    // new row gets an id of its own, as the provider's id goes into modelId.
    if (!model || models.some(({ modelId }) => modelId === model.id)) return;
    change({ models: [...models, { id: newModelId(), name: model.name, modelId: model.id }] });
  };

  const submit = (event: FormEvent) => {
    event.preventDefault();
    // The required attribute accepts an input with nothing but spaces, so such rows are sorted out
    // here. Of three rows with one blank name, two are saved; if none is left, the draft stays as
    // it is and nothing is saved.
    const kept = models.filter((model) => model.name.trim() && model.modelId.trim());
    if (!kept.length) return alert(msg("settings.needs-model"));
    // An existing agent keeps its id, and a new one takes the current time in milliseconds. The
    // name falls back to the label of the provider and then to a fixed text.
    onSave({
      id: editingAgent?.id ?? String(Date.now()),
      provider,
      baseUrl: baseUrl.trim() || baseUrlOf(provider),
      apiKey,
      name: name.trim() || findProvider(provider)?.label || "Custom Agent",
      models: kept,
    });
    // The form stays as it is, and the next agent made of it has models of its own.
    change({ models: models.map((model) => ({ ...model, id: newModelId() })) });
    // Has to come after change, which sets touched to true: of several updates in one event the
    // last one counts. Untouched again, the form can show that it was saved, and the effect
    // removes its draft instead of storing it.
    setTouched(false);
    // The settings may close with it.
    unfinished.delete(id);
  };

  return (
    <form ref={form} className={styles.card} onSubmit={submit}>
      <h3>{msg(editingAgent ? "settings.edit-agent" : "settings.add-agent")}</h3>
      <p className={styles.hint}>{msg("settings.several-models")}</p>
      <div className={styles.fields}>
        <Field label={msg("settings.name")}>
          <input
            required
            placeholder={msg("settings.name-example")}
            value={name}
            onChange={({ target }) => change({ name: target.value })}
          />
        </Field>
        <Field label={msg("settings.provider")}>
          <select value={provider} onChange={({ target }) => chooseProvider(target.value)}>
            {!offeredProviders.includes(provider) && (
              <option value={provider}>{findProvider(provider)?.label ?? provider}</option>
            )}
            {offeredProviders.map((id) => (
              <option key={id} value={id}>
                {id.startsWith("custom") ? msg(`settings.provider-${id}`) : findProvider(id)!.label}
              </option>
            ))}
          </select>
        </Field>
        <Field isWide label={msg("settings.base-url")}>
          <input
            dir="ltr"
            placeholder={msg("settings.base-url-hint")}
            spellCheck={false}
            value={baseUrl}
            onBlur={() => !fetched.models.length && apiKey && void fetched.fetchNow(draft, false)}
            onChange={({ target }) => {
              // Fetched models came from the address before, so they go as soon as it is edited.
              change({ baseUrl: target.value });
              fetched.forget();
            }}
          />
        </Field>
        <Field isWide label={msg("settings.api-key")}>
          <input
            autoComplete="off"
            autoFocus={editingAgent?.apiKey === ""}
            dir="ltr"
            placeholder="sk-..."
            type="password"
            value={apiKey}
            onChange={({ target }) => changeKey(target.value)}
          />
        </Field>
        <p className={classNames(styles.hint, styles.wide)} role="status">
          {fetched.status || msg("settings.key-hint")}
        </p>
      </div>

      <div className={styles.toolbar}>
        <h4>{msg("settings.model-list")}</h4>
        <button type="button" onClick={() => change({ models: [...models, newRow()] })}>
          <Icon drawing={plus} />
          {msg("settings.add-model")}
        </button>
      </div>
      <p className={styles.hint}>{msg("settings.models-hint")}</p>
      <div className={styles.fetched}>
        <select
          aria-label={msg("settings.fetched-models")}
          disabled={!fetched.models.length}
          value={fetched.chosenId}
          onChange={({ target }) => fetched.choose(target.value)}
        >
          {!fetched.models.length && <option value="">{msg("settings.no-models")}</option>}
          {fetched.models.map((model, place) => (
            <option key={`${place} ${model.id}`} value={model.id}>
              {model.name === model.id ? model.id : `${model.name} (${model.id})`}
            </option>
          ))}
        </select>
        <button disabled={fetched.isBusy} type="button" onClick={() => void fetched.fetchNow(draft)}>
          <Icon drawing={refresh} />
          {msg(fetched.isBusy ? "settings.fetching" : "settings.refresh")}
        </button>
        <button disabled={!fetched.chosenId} type="button" onClick={addFetched}>
          {msg("settings.add-fetched")}
        </button>
        <p className={styles.hint}>{msg("settings.model-id-hint")}</p>
      </div>
      <datalist id={SUGGESTIONS}>
        {fetched.models.map((model, place) => (
          <option key={`${place} ${model.id}`} label={model.name} value={model.id} />
        ))}
      </datalist>
      {models.map(({ id, maxTokens, modelId, name: modelName }) => (
        <div key={id} className={styles.modelRow}>
          <input
            required
            aria-label={msg("settings.display-name")}
            placeholder={msg("settings.display-name")}
            value={modelName}
            onChange={({ target }) => changeRow(id, { name: target.value })}
          />
          <input
            required
            aria-label={msg("settings.model-id")}
            dir="ltr"
            list={SUGGESTIONS}
            placeholder={msg("settings.model-id")}
            value={modelId}
            onChange={({ target }) => changeRow(id, { modelId: target.value })}
          />
          <input
            aria-label={msg("settings.max-tokens")}
            max={1_000_000}
            min={2048}
            placeholder={msg("settings.max-tokens")}
            title={msg("settings.max-tokens-tip")}
            type="number"
            value={maxTokens ?? ""}
            onChange={({ target }) => changeRow(id, { maxTokens: target.value ? Number(target.value) : undefined })}
          />
          <button
            aria-label={msg("settings.delete")}
            className={styles.danger}
            disabled={models.length === 1}
            title={msg("settings.delete")}
            type="button"
            onClick={() => change({ models: models.filter((model) => model.id !== id) })}
          >
            <Icon drawing={trash} />
          </button>
        </div>
      ))}

      <p className={styles.hint}>{msg("settings.kept-here")}</p>
      <div className={classNames(styles.actions, styles.save)}>
        <p role="status">{isJustSaved && msg("settings.saved", { name: savedName })}</p>
        {editingAgent && (
          <button
            type="button"
            onClick={() => {
              // Giving up must remove the draft before the form closes, or it would come back when
              // this agent is next edited.
              unfinished.delete(id);
              onCancel();
            }}
          >
            {msg("settings.cancel-editing")}
          </button>
        )}
        <button className={styles.primary} disabled={isJustSaved} type="submit">
          {msg(editingAgent ? "settings.save" : "settings.add-agent")}
        </button>
      </div>
    </form>
  );
}

/**
 * The label encloses its control, so a click on the text focuses it and no id is needed to connect
 * the two.
 */
function Field({ children, isWide, label }: { children: ReactNode; isWide?: boolean; label: string }) {
  return (
    <label className={classNames(styles.field, isWide && styles.wide)}>
      <span>{label}</span>
      {children}
    </label>
  );
}
