/*
 * Holds the table of alerts that the editor can show, together with the types that describe an
 * entry. It is data alone: an entry says what its alert displays, how long it may stay and which
 * other alerts give way to it, but nothing here shows or removes one. Entries refer to each other
 * by `alertId` through their clear lists, and two lists are shared by the alerts about creating
 * and saving. The contents are React elements made once at load, yet `FormattedMessage` looks up
 * its text on rendering, so they follow the language of the place where they are drawn.
 */
import type { ReactNode } from "react";
import { FormattedMessage } from "react-intl";
import { addresses } from "#distribution/product.ts";
import { sharedMessages } from "../shared-messages.ts";
import successIcon from "./success.svg";

/** Where an alert shows: the floating area over the editor, or the menu bar. */
export const AlertTypes = { STANDARD: "STANDARD", EXTENSION: "EXTENSION", INLINE: "INLINE" } as const;
/**
 * Shares its name with the constant. Taking the keys works because each key equals its value; a
 * value that differed from its key would not fit this type.
 */
export type AlertTypes = keyof typeof AlertTypes;

/**
 * Without `as const` the values would widen to `string`, and `AlertLevel` would accept any text.
 */
export const AlertLevels = { SUCCESS: "success", INFO: "info", WARN: "warn" } as const;
/**
 * Taken from the values, not the keys, since these differ in case: an entry writes "warn", not
 * "WARN".
 */
export type AlertLevel = (typeof AlertLevels)[keyof typeof AlertLevels];

/**
 * Only the id, the content and the level are required.
 */
export interface AlertDefinition {
  /**
   * Unique within the table. Clear lists name it as a plain string, so the compiler does not
   * notice a misspelt or renamed id there.
   */
  alertId: string;
  /**
   * The entries for a running or finished save and for restore points set this to INLINE; the
   * others, `savingError` among them, leave it out.
   */
  alertType?: AlertTypes;
  /** Alerts that disappear when this one shows. */
  clearList?: readonly string[];
  /**
   * A node and not a string, so that a text can hold a link, as in `cloudInfo`. Some texts end in
   * a colon because names follow them.
   */
  content: ReactNode;
  iconURL?: string;
  /**
   * For work that still runs. No entry with a spinner has a time limit, as nobody knows how long
   * the work takes; `creating`, for one, is in the clear list of `createSuccess`.
   */
  iconSpinner?: boolean;
  /**
   * Entries with neither a spinner nor a time limit all set this, so that the user can put them
   * away.
   */
  closeButton?: boolean;
  level: AlertLevel;
  /**
   * In seconds. The entries use 3 or 5 for short notices and 15 for those with more to read;
   * without it, the entry sets no limit.
   */
  maxDisplaySecs?: number;
  /**
   * Set by `savingError` alone.
   */
  showDownload?: boolean;
  showSaveNow?: boolean;
}

/**
 * Shared by the alerts about new projects, copies and remixes, and by `savingError`. It names both
 * the running and the finished states, so `createCopySuccess` clears `creatingCopy`, and also an
 * earlier notice of its own kind.
 */
const creationAlerts = [
  "createSuccess",
  "creating",
  "createCopySuccess",
  "creatingCopy",
  "createRemixSuccess",
  "creatingRemix",
  "saveSuccess",
  "saving",
];
/**
 * Unlike the list above, this one holds `savingError` and the restore point alerts, so a new
 * attempt to save clears the failure of the last one.
 */
const savingAlerts = [
  "saveSuccess",
  "saving",
  "savingError",
  "pqSaveToDiskSuccess",
  "pqCreatingRestorePoint",
  "pqRestorePointSuccess",
  "pqRestorePointError",
];

/**
 * An alert that names itself in its clear list replaces its earlier showing. `pqSaveToDiskSuccess`
 * filters itself out of the seven saving ids and clears the other six, and each of the three
 * restore point alerts names just the other two. The link in `cloudInfo` is made only if
 * `addresses.cloudHelp` is set, which is read once, when this table is built.
 */
export const alertDefinitions: readonly AlertDefinition[] = [
  {
    alertId: "createSuccess",
    clearList: creationAlerts,
    content: <FormattedMessage id="gui.alerts.createsuccess" defaultMessage="New project created." />,
    iconURL: successIcon,
    level: "success",
    maxDisplaySecs: 5,
  },
  {
    alertId: "createCopySuccess",
    clearList: creationAlerts,
    content: <FormattedMessage id="gui.alerts.createcopysuccess" defaultMessage="Project saved as a copy." />,
    iconURL: successIcon,
    level: "success",
    maxDisplaySecs: 5,
  },
  {
    alertId: "createRemixSuccess",
    clearList: creationAlerts,
    content: <FormattedMessage id="gui.alerts.createremixsuccess" defaultMessage="Project saved as a remix." />,
    iconURL: successIcon,
    level: "success",
    maxDisplaySecs: 5,
  },
  {
    alertId: "creating",
    clearList: creationAlerts,
    content: <FormattedMessage id="gui.alerts.creating" defaultMessage="Creating new…" />,
    iconSpinner: true,
    level: "success",
  },
  {
    alertId: "creatingCopy",
    clearList: creationAlerts,
    content: <FormattedMessage id="gui.alerts.creatingCopy" defaultMessage="Copying project…" />,
    iconSpinner: true,
    level: "success",
  },
  {
    alertId: "creatingRemix",
    clearList: creationAlerts,
    content: <FormattedMessage id="gui.alerts.creatingRemix" defaultMessage="Remixing project…" />,
    iconSpinner: true,
    level: "success",
  },
  {
    alertId: "creatingError",
    clearList: creationAlerts,
    closeButton: true,
    content: (
      <FormattedMessage
        id="gui.alerts.creatingError"
        defaultMessage="Could not create the project. Please try again!"
      />
    ),
    level: "warn",
  },
  {
    alertId: "savingError",
    clearList: creationAlerts,
    closeButton: true,
    content: <FormattedMessage id="gui.alerts.savingError" defaultMessage="Project could not save." />,
    level: "warn",
    showDownload: true,
  },
  {
    alertId: "projectDamaged",
    clearList: ["projectDamaged"],
    closeButton: true,
    content: (
      <FormattedMessage
        defaultMessage="Parts of this file are damaged. Your first save asks for a new file, and this one stays as it is. Missing or changed:"
        description="Names of costumes, sounds and fonts follow"
        id="pq.alerts.projectDamaged"
      />
    ),
    level: "warn",
  },
  {
    alertId: "spriteDamaged",
    clearList: ["spriteDamaged"],
    closeButton: true,
    content: (
      <FormattedMessage
        defaultMessage="Parts of this file are damaged. Missing or changed:"
        description="Names of costumes and sounds follow"
        id="pq.alerts.spriteDamaged"
      />
    ),
    level: "warn",
  },
  {
    alertId: "gitHistoryDamaged",
    closeButton: true,
    content: (
      <FormattedMessage
        id="pq.alerts.gitHistoryDamaged"
        defaultMessage="The history of this project is damaged and cannot be shown. It stays in the project file until you start a new one."
      />
    ),
    level: "warn",
  },
  {
    alertId: "gitHistoryNotSaved",
    clearList: ["gitHistoryNotSaved"],
    closeButton: true,
    content: (
      <FormattedMessage
        id="pq.alerts.gitHistoryNotSaved"
        defaultMessage="The project was saved with an older state of its history."
      />
    ),
    level: "warn",
  },
  {
    alertId: "scriptsNotShown",
    closeButton: true,
    content: (
      <FormattedMessage
        id="pq.alerts.scriptsNotShown"
        defaultMessage="The scripts of this sprite cannot be shown. They stay in the project and run as before."
      />
    ),
    level: "warn",
  },
  {
    alertId: "saveSuccess",
    alertType: "INLINE",
    clearList: savingAlerts,
    content: <FormattedMessage id="gui.alerts.savesuccess" defaultMessage="Project saved." />,
    iconURL: successIcon,
    level: "success",
    maxDisplaySecs: 3,
  },
  {
    alertId: "pqSaveToDiskSuccess",
    alertType: "INLINE",
    clearList: savingAlerts.filter((id) => id !== "pqSaveToDiskSuccess"),
    content: <FormattedMessage id="pq.alerts.savedToDisk" defaultMessage="Saved to your computer." />,
    iconURL: successIcon,
    level: "success",
    maxDisplaySecs: 3,
  },
  {
    alertId: "saving",
    alertType: "INLINE",
    clearList: savingAlerts,
    content: <FormattedMessage id="gui.alerts.saving" defaultMessage="Saving project…" />,
    iconSpinner: true,
    level: "info",
  },
  {
    alertId: "pqCreatingRestorePoint",
    alertType: "INLINE",
    clearList: ["pqRestorePointSuccess", "pqRestorePointError"],
    content: <FormattedMessage id="pq.alerts.creatingRestorePoint" defaultMessage="Creating restore point…" />,
    iconSpinner: true,
    level: "info",
  },
  {
    alertId: "pqRestorePointSuccess",
    alertType: "INLINE",
    clearList: ["pqCreatingRestorePoint", "pqRestorePointError"],
    content: <FormattedMessage id="pq.alerts.restorePointSuccess" defaultMessage={'Access restore points in "File"'} />,
    iconURL: successIcon,
    level: "success",
    maxDisplaySecs: 3,
  },
  {
    alertId: "pqRestorePointError",
    alertType: "INLINE",
    clearList: ["pqCreatingRestorePoint", "pqRestorePointSuccess"],
    content: <FormattedMessage {...sharedMessages.restorePointError} />,
    iconURL: successIcon,
    level: "warn",
    maxDisplaySecs: 5,
  },
  {
    alertId: "cloudInfo",
    clearList: ["cloudInfo"],
    closeButton: true,
    content: (
      <FormattedMessage
        id="gui.alerts.cloudInfo"
        defaultMessage="Please note, cloud variables only support numbers, not letters or symbols. {learnMoreLink}"
        values={{
          learnMoreLink: addresses.cloudHelp && (
            <a href={addresses.cloudHelp} rel="noopener noreferrer" target="_blank">
              <FormattedMessage id="gui.alerts.cloudInfoLearnMore" defaultMessage="Learn more." />
            </a>
          ),
        }}
      />
    ),
    level: "success",
    maxDisplaySecs: 15,
  },
  {
    alertId: "importingAsset",
    content: <FormattedMessage id="gui.alerts.importing" defaultMessage="Importing…" />,
    iconSpinner: true,
    level: "success",
  },
  {
    alertId: "pqImportError",
    clearList: ["pqImportError"],
    closeButton: true,
    content: <FormattedMessage {...sharedMessages.importError} />,
    level: "warn",
    maxDisplaySecs: 15,
  },
  {
    alertId: "pqTooManyMonitors",
    clearList: ["pqTooManyMonitors"],
    closeButton: true,
    content: (
      <FormattedMessage
        defaultMessage="This project shows too many variables at once. Some are left out."
        description="Alert about the stage"
        id="pq.alerts.tooManyMonitors"
      />
    ),
    level: "warn",
  },
  {
    alertId: "pqImportTooLarge",
    clearList: ["pqImportTooLarge"],
    closeButton: true,
    content: (
      <FormattedMessage
        defaultMessage="Too large to import:"
        description="Names of files follow"
        id="pq.alerts.importTooLarge"
      />
    ),
    level: "warn",
    maxDisplaySecs: 15,
  },
];
