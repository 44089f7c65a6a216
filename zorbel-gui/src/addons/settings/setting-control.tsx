/*
 * Draws the settings and presets of an add-on and hands what the user picks to
 * `addonSettingsStore`. Values and conditions are read from the store during drawing, and nothing
 * here listens to it, so a parent has to draw anew after a change. `AddonSettingControl` decides
 * whether a setting shows and gives it a label, `Control` picks the field for its type, and a
 * reset travels back as `null`.
 */
import type { FormEvent } from "react";
import { Checkbox } from "#widgets/fields/checkbox.tsx";
import { BufferedInput } from "#widgets/fields/index.ts";
import type { AddonPreset, AddonSettingDef, NumberSetting, SettingValue } from "../manifest.ts";
import { addonSettingsStore, boundsOf } from "../settings-store.ts";
import { ResetButton } from "./reset-button.tsx";
import styles from "./setting-control.module.css";
import { addonText, text } from "./texts.ts";

interface Props {
  addonId: string;
  setting: AddonSettingDef;
}

/** One setting, as long as its condition holds. */
export function AddonSettingControl({ addonId, setting }: Props) {
  if (!addonSettingsStore.evaluateCondition(addonId, setting.if)) return null;
  // The add-on's id is part of it, since two add-ons may use the same setting id on one page. For
  // a select it is also the radio buttons' shared `name`, which keeps the choices exclusive.
  const field = `setting/${addonId}/${setting.id}`;
  // A select has no single element for a label to point at. Its radio group refers to the label's
  // id instead.
  const isSelect = setting.type === "select";
  const name = addonText(addonId, `settings-name-${setting.id}`, setting.name);
  return (
    <div className={styles.setting}>
      <label className={styles.name} dir="auto" htmlFor={isSelect ? undefined : field} id={`${field}/name`}>
        {name}
      </label>
      <Control
        addonId={addonId}
        field={field}
        setting={setting}
        // A custom add-on may give no default.
        value={addonSettingsStore.getAddonSetting(addonId, setting.id) ?? ""}
        onChange={(value) => addonSettingsStore.setAddonSetting(addonId, setting.id, value)}
      />
    </div>
  );
}

interface ControlProps extends Props {
  /** The element's id, by which the label finds it. */
  field: string;
  /**
   * Never undefined: a setting with neither a stored value nor a default arrives as an empty
   * string.
   */
  value: SettingValue;
  /** `null` gives the default back. */
  onChange: (value: SettingValue | null) => void;
}

function Control({ addonId, field, setting, value, onChange }: ControlProps) {
  // Checkboxes and selects are drawn without it.
  const reset = <ResetButton of={`${field}/name`} onClick={() => onChange(null)} />;
  switch (setting.type) {
    case "boolean":
      // Compared with `true`, so that the empty string of a missing default shows as unchecked.
      return <Checkbox checked={value === true} id={field} onChange={(event) => onChange(event.target.checked)} />;
    case "integer":
    case "positive_integer":
    case "number": {
      // An empty string as value becomes 0 through `Number` below.
      const { min, max, step } = boundsOf(setting);
      return (
        <span className={styles.field}>
          <BufferedInput
            id={field}
            max={max}
            min={min}
            step={step}
            type="number"
            value={Number(value)}
            onInput={finishUnfocused}
            onSubmit={(typed) => onChange(fitNumber(typed, setting))}
          />
          {reset}
        </span>
      );
    }
    case "string":
    case "untranslated":
      return (
        <span className={styles.field}>
          <BufferedInput id={field} type="text" value={String(value)} onInput={finishUnfocused} onSubmit={onChange} />
          {reset}
        </span>
      );
    case "color":
      return (
        <span className={styles.field}>
          <input id={field} type="color" value={String(value)} onChange={(event) => onChange(event.target.value)} />
          {reset}
        </span>
      );
    case "select":
      return (
        <span aria-labelledby={`${field}/name`} className={styles.choices} role="radiogroup">
          {setting.potentialValues.map(({ id, name }) => (
            <label key={id} className={styles.choice}>
              <input checked={id === value} name={field} type="radio" onChange={() => onChange(id)} />
              {addonText(addonId, `settings-select-${setting.id}-${id}`, name)}
            </label>
          ))}
        </span>
      );
  }
}

/** The nearest number that the setting takes. */
export function fitNumber(typed: number, setting: NumberSetting): number {
  // A bound that is missing turns infinite and so limits nothing on its side.
  const { min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY, step } = boundsOf(setting);
  const fitting = Math.min(Math.max(typed, min), max);
  // The step comes from `boundsOf`, not straight from the setting: an integer from 1 to 10 that
  // names a step of 0.1 still turns 2.5 into 3, while a plain number keeps 2.5.
  return step === 1 ? Math.round(fitting) : fitting;
}

/** What changes a field without entering it, will not leave it either. */
function finishUnfocused({ currentTarget }: FormEvent<HTMLInputElement>): void {
  // A field filled by a script or a tool has no focus to lose, so a blur is sent by hand for what
  // was typed to be submitted. The microtask lets the current input handler finish first. The
  // element is taken out of the event beforehand, because React clears `currentTarget` after the
  // handler.
  if (document.activeElement !== currentTarget) queueMicrotask(() => currentTarget.dispatchEvent(new Event("blur")));
}

/** Each preset gives every setting of the add-on a value. */
export function AddonPresets({ addonId, presets }: { addonId: string; presets: AddonPreset[] }) {
  // The buttons pass on only the preset's id; the store looks up the values. No preset is marked
  // as chosen.
  return (
    <div className={styles.setting}>
      <span className={styles.name}>{text("presets")}</span>
      <span className={styles.choices}>
        {presets.map(({ id, name, description }) => (
          <button
            key={id}
            className={styles.preset}
            title={addonText(addonId, `preset-description-${id}`, description)}
            type="button"
            onClick={() => addonSettingsStore.applyAddonPreset(addonId, id)}
          >
            {addonText(addonId, `preset-name-${id}`, name)}
          </button>
        ))}
      </span>
    </div>
  );
}
