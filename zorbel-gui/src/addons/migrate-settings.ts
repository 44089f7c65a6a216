/** The form in which the settings are stored now, under the key `_`. */
export const FORMAT = 5;

type Stored = Record<string, any>;

/** Each step runs for settings of a form below its number. */
const steps: [number, (stored: Stored) => void][] = [
  [
    2,
    (stored) => {
      if (stored["pq-project-info"]?.enabled === true) stored["block-count"] = { enabled: true };
      const interfaceParts = stored["pq-interface-customization"];
      if (!interfaceParts?.enabled) return;
      if (interfaceParts.removeBackpack) stored["pq-remove-backpack"] = { enabled: true };
      if (interfaceParts.removeFeedback) stored["pq-remove-feedback"] = { enabled: true };
    },
  ],
  [
    3,
    ({ "hide-flyout": flyout }) => {
      if (flyout?.enabled && !("toggled" in flyout)) flyout.toggle = "hover";
    },
  ],
  [
    4,
    (stored) => {
      if (stored["editor-devtools"]?.enabled !== false) return;
      stored["find-bar"] = { enabled: false };
      stored["middle-click-popup"] = { enabled: false };
    },
  ],
  [
    5,
    ({ fullscreen }) => {
      if (fullscreen?.hideToolbar) fullscreen.toolbar = fullscreen.hoverToolbar === false ? "hide" : "hover";
    },
  ],
];

/** Turns stored settings of any age into today's form. */
export function migrateSettings(stored: Stored): Stored {
  const format = stored._;
  // The first form had no number.
  if (!format) return stored;
  const migrated = structuredClone(stored);
  for (const [below, migrate] of steps) if (format < below) migrate(migrated);
  return migrated;
}
