/*
 * Keeps the user's settings in memory and in one JSON file, where they stand under the key `v2`.
 * The single instance reads the file when the module loads; after that, reads come from memory,
 * and a change writes the whole document again. A file that cannot be used is renamed, and the
 * defaults apply.
 */
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import type { Settings } from "#bridge/types.ts";
import { writeFileAtomic } from "./atomic-write.ts";
import { logger } from "./logger.ts";
import { dataFolder } from "./paths.ts";

const FILE = path.join(dataFolder, "pq_config.json");

const defaults: Settings = {
  // The system's, until the editor has told its own.
  locale: new Intl.DateTimeFormat().resolvedOptions().locale,
  lastFolder: path.join(os.homedir(), "Documents"),
  graphicsAcceleration: true,
  updateChecker: "stable",
  ignoredUpdate: "",
  richPresence: false,
  dataVersion: 0,
};

/** The settings file. Keys that this version does not know survive. */
class SettingsFile {
  /** True when there was no readable settings file. */
  readonly isNew: boolean;
  private readonly document: Record<string, unknown>;
  private readonly values: Partial<Settings>;
  /** The disk did not take the last change. */
  private isUnsaved = false;

  constructor() {
    const document = readDocument();
    this.isNew = document === null;
    this.document = document ?? {};
    const stored = this.document.v2;
    this.values = isRecord(stored) ? stored : {};
  }

  get<Name extends keyof Settings>(name: Name): Settings[Name] {
    const value = this.values[name];
    // Only the type is compared: a stored "false" is a text, so `graphicsAcceleration` gives its
    // default, true.
    return typeof value === typeof defaults[name] ? (value as Settings[Name]) : defaults[name];
  }

  async set<Name extends keyof Settings>(name: Name, value: Settings[Name]): Promise<void> {
    // After a failed write, memory already holds the value; without the flag, choosing it again
    // would return here and never reach the disk.
    if (this.values[name] === value && !this.isUnsaved) return;
    this.values[name] = value;
    try {
      await writeFileAtomic(FILE, `${JSON.stringify({ ...this.document, v2: this.values }, null, 2)}\n`);
      this.isUnsaved = false;
    } catch (error) {
      this.isUnsaved = true;
      throw error;
    }
  }
}

function readDocument(): Record<string, unknown> | null {
  try {
    const document = JSON.parse(fs.readFileSync(FILE, "utf8"));
    if (!isRecord(document)) throw new Error("Not a settings document");
    return document;
  } catch (error) {
    // Without a file there is nothing to keep. Broken JSON carries no such code and goes on to the
    // renaming.
    if (/^(ENOENT|ENOTDIR)$/.test((error as NodeJS.ErrnoException).code ?? "")) return null;
    // Stripped of colons and dots, the time fits into a file name on Windows too.
    const kept = `${FILE}.unreadable-${new Date().toISOString().replace(/\W/g, "")}`;
    try {
      fs.renameSync(FILE, kept);
    } catch {
      // A folder that cannot be written to; the defaults hold all the same.
    }
    logger.error("SETTINGS", `The settings file is unreadable and kept as ${path.basename(kept)}`, String(error));
    return null;
  }
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

export const settings = new SettingsFile();
