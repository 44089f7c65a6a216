import type { MigrationStep } from "#bridge/types.ts";
import { logger } from "./logger.ts";
import { settings } from "./settings.ts";
import { MigrateWindow } from "./windows/migrate-window.ts";

/**
 * Changes to what users have stored, oldest first; the functions lie in `src-renderer/migrate/steps.js`. A step that
 * moves storage to another origin copies local storage as raw texts and databases record by record, and leaves the old
 * ones until the copy is complete.
 */
const steps: MigrationStep[] = [];

/** Runs the steps that this data folder has not seen. A new folder has nothing to change. */
export async function migrateData(): Promise<void> {
  if (settings.isNew) {
    // On a full disk people may want to delete something of theirs first.
    await settings.set("dataVersion", steps.at(-1)?.version ?? 0).catch((error) => {
      logger.warn("MIGRATION", "The settings cannot be written", String(error));
    });
    return;
  }
  for (const step of steps.filter(({ version }) => version > settings.get("dataVersion"))) {
    try {
      await new MigrateWindow(step).run();
      await settings.set("dataVersion", step.version);
    } catch (error) {
      // Later steps may rely on this one.
      logger.error("MIGRATION", `Step ${step.name} failed and runs again at the next start`, error);
      return;
    }
  }
}
