/*
 * Draws one add-on: a title row that is there whether it is on or off, and a body with its notices
 * and settings that is added while it is on. The on/off state is read from the settings store
 * during rendering and not kept here, and nothing here subscribes to the store, so the switch
 * moves only when a parent renders again. The switch and the reset button write straight to the
 * store, while deleting is handed up through `onDelete`.
 */
import infoIcon from "lucide-static/icons/info.svg";
import themeIcon from "lucide-static/icons/palette.svg";
import addonIcon from "lucide-static/icons/puzzle.svg";
import { Fragment } from "react";
import { classNames } from "#widgets/class-names.ts";
import { addonSettingsStore } from "../settings-store.ts";
import styles from "./addon-entry.module.css";
import { ResetButton } from "./reset-button.tsx";
import { AddonPresets, AddonSettingControl } from "./setting-control.tsx";
import type { ShownAddon } from "./shown-addons.ts";
import { addonName, addonText, type TextId, text } from "./texts.ts";

/**
 * The order of the keys is the order in which the tags are shown, however the manifest lists them.
 * Each key is also the name of a style class. A tag without a key here, such as "custom", gets no
 * label.
 */
const tagTexts: Record<string, TextId> = {
  recommended: "tagRecommended",
  theme: "tagTheme",
  beta: "tagBeta",
  new: "tagNew",
  danger: "tagDanger",
};

interface Props extends ShownAddon {
  isChanged: boolean;
  isDebugging: boolean;
  /**
   * Receives the `name` as the manifest has it, not the result of `addonName`.
   */
  onDelete: (id: string, name: string) => void;
}

/** An add-on with its switch, and all about it while it is on. */
export function AddonEntry({ id, manifest, isChanged, isDebugging, onDelete }: Props) {
  const { settings = [], tags } = manifest;
  const isEnabled = addonSettingsStore.getAddonEnabled(id);
  const description = addonText(id, "description", manifest.description);

  const handleSwitch = () => {
    // Only the way from off to on can be risky. For an add-on tagged "danger" that is off,
    // `confirm` decides; switching the same one off goes through without a question. After a
    // refusal the store is not touched, and the checkbox stays off because `isEnabled` controls
    // it.
    const isRisky = !isEnabled && tags.includes("danger");
    if (!isRisky || confirm(text("enableDangerous"))) addonSettingsStore.setAddonEnabled(id, !isEnabled);
  };
  return (
    <article className={classNames(styles.entry, isChanged && styles.changed)}>
      <div className={styles.title}>
        <label className={styles.label}>
          <input checked={isEnabled} className={styles.switch} role="switch" type="checkbox" onChange={handleSwitch} />
          <img alt="" className={styles.icon} src={tags.includes("theme") ? themeIcon : addonIcon} />
          <span className={styles.name} dir="auto">
            {addonName(id, manifest)}
            {isDebugging && ` (${id})`}
          </span>
        </label>
        {Object.keys(tagTexts)
          .filter((tag) => tags.includes(tag))
          .map((tag) => (
            <span key={tag} className={classNames(styles.tag, styles[tag])}>
              {text(tagTexts[tag]!)}
            </span>
          ))}
        <span className={styles.summary} dir="auto">
          {!isEnabled && description}
        </span>
        {isEnabled && settings.length > 0 && <ResetButton onClick={() => addonSettingsStore.resetAddon(id)} />}
        <DeleteCustomAddon id={id} manifest={manifest} onDelete={onDelete} />
      </div>
      {tags.includes("custom") && (
        <div className={styles.details}>
          <Notice text={text("customAddonNotRun")} />
        </div>
      )}
      {isEnabled && <Details id={id} manifest={manifest} description={description} />}
    </article>
  );
}

/**
 * The description comes in ready-made because the title row shows the same text while the add-on
 * is off; switching it on moves the text from there to here.
 */
function Details({ id, manifest, description }: ShownAddon & { description: string }) {
  // Lists that a manifest leaves out become empty, so their parts are skipped instead of failing
  // on `length` or `map`. Presets are drawn inside the settings block, so they appear only when
  // there is at least one setting.
  const { credits = [], info = [], noCompiler, noWindows, presets = [], settings = [] } = manifest;
  return (
    <div className={styles.details}>
      <p dir="auto">{description}</p>
      {credits.length > 0 && (
        <p>
          {text("credits")}{" "}
          {credits.map(({ name, link }, i) => (
            <Fragment key={i}>
              {i > 0 && ", "}
              {link ? (
                <a href={link} rel="noreferrer" target="_blank">
                  {name}
                </a>
              ) : (
                name
              )}
            </Fragment>
          ))}
        </p>
      )}
      {info.map((notice) => (
        <Notice key={notice.id} text={addonText(id, `info-${notice.id}`, notice.text)} type={notice.type} />
      ))}
      {noCompiler && <Notice text={text("noCompiler")} type="warning" />}
      {noWindows && <Notice text={text("noWindows")} type="warning" />}
      {settings.length > 0 && (
        <div className={styles.settings}>
          {settings.map((setting) => (
            <AddonSettingControl key={setting.id} addonId={id} setting={setting} />
          ))}
          {presets.length > 0 && <AddonPresets addonId={id} presets={presets} />}
        </div>
      )}
    </div>
  );
}

/**
 * The prop is renamed to `shown` because `text` would hide the imported function of that name.
 * Without a `type` React leaves the `data-type` attribute out.
 */
function Notice({ text: shown, type }: { text: string; type?: string }) {
  return (
    <p className={styles.notice} data-type={type}>
      <img alt="" src={infoIcon} />
      <span dir="auto">{shown}</span>
    </p>
  );
}

/** Built-in add-ons have no such button. */
export function DeleteCustomAddon({ id, manifest, onDelete }: ShownAddon & Pick<Props, "onDelete">) {
  // The optional chaining matters because `EntryBoundary` draws this button too, for a manifest
  // that may itself be why the entry failed, for example one without `tags`.
  if (!manifest.tags?.includes("custom")) return null;
  return (
    <button
      className={styles.delete}
      title={text("customAddonDelete")}
      type="button"
      onClick={() => onDelete(id, manifest.name)}
    >
      {text("customAddonDelete")}
    </button>
  );
}
