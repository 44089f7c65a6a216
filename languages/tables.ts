/*
 * Gathers the English texts of the whole program into tables and decides which of them each
 * language has to translate. findTables reads or builds each English catalogue, then wraps the
 * tables so that isFor combines the general rules, the gap lists and a table's own exceptions. The
 * other modules take ids and folders from these tables, and languages is the list of codes that
 * they accept.
 */
import fs from "node:fs";
import path from "node:path";
import { fixedTextId as cloudBuildId, englishWordings as cloudBuildWordings } from "../packager/fixed-wordings.ts";
import { names as packagerLanguages } from "../packager/locales/names.ts";
import { builtinAddonManifests } from "../zorbel-gui/src/addons/catalogue.ts";
import { recordTexts } from "../zorbel-gui/src/addons/settings/record-texts.ts";
import { englishWordings, fixedTextId } from "../zorbel-gui/src/lib/fixed-wordings.ts";
import { isRtlLocale, supportedLocales } from "../zorbel-gui/src/lib/locales/locale-names.ts";
import { gatherAddonTexts } from "../zorbel-gui/src/vite-plugins/addon-texts.ts";
import { gatherEnglishMessages, messageFolders } from "../zorbel-gui/src/vite-plugins/english-messages.ts";

export type TableName = "blocks" | "editor" | "desktop" | "addons" | "addon-settings" | "packager";
export type Texts = Readonly<Record<string, string>>;

/** The texts of one part of the program, and the folder with a file for each other language. */
export interface Table {
  name: TableName;
  folder: string;
  english: Texts;
  /** Whether a language has a translation of this text at all. */
  isFor(language: string, id: string): boolean;
}

export const languages = Object.keys(supportedLocales).filter((language) => language !== "en");

/** Shown nowhere any more, but the Chinese catalogues have kept them. */
const formerPackagerTexts: Texts = {
  "options.newIn300Title": "New in version 3.0.0",
  "options.newIn300Description": "Projects can now be packaged with everything that they need.",
};

/** Chinese has these from the start. */
const cloudBuildTexts: Texts = Object.fromEntries(
  Object.entries(cloudBuildWordings).map(([exact, text]) => [cloudBuildId(exact), text]),
);

/**
 * Placeholders go first, so that their own letters don't count. "{count} %" leaves " %" and needs
 * no translation, while "x: %1" keeps its x and does.
 */
const hasWords = (text: string) => /\p{L}/u.test(text.replace(/\{\w+\}|%\w|\[[A-Z_]+\]/g, ""));

/** The texts that a language leaves in English for good, by table; names do so in "all". */
export function gapsOf(language: string): Partial<Record<TableName, string[]>> {
  // The folder is found from this module, not from the root that findTables gets. Without a file a
  // language has no gaps.
  const file = path.join(import.meta.dirname, `gaps/${language}.json`);
  return fs.existsSync(file) ? JSON.parse(fs.readFileSync(file, "utf8")) : {};
}

export async function findTables(root: string): Promise<Table[]> {
  const { messages } = await gatherEnglishMessages(messageFolders(root));
  // An id keeps its place while its text may be swapped for the wording in englishWordings.
  // messages stays as gathered, because isFor compares the two further down.
  const editor = Object.fromEntries(Object.entries(messages).map(([id, text]) => [id, englishWordings[text] ?? text]));
  const ownMessages = new Set(Object.values(messages));
  for (const [exact, text] of Object.entries(englishWordings)) {
    // A fixed text that is a message already has an id from there. Adding it again would ask
    // translators for the same text twice.
    if (!ownMessages.has(exact)) editor[fixedTextId(exact)] = text;
  }
  const readEnglish = (folder: string) => {
    const { "~": _last, ...texts } = JSON.parse(fs.readFileSync(path.join(root, folder, "en.json"), "utf8"));
    return texts as Texts;
  };
  const settings = "zorbel-gui/src/addons/settings/messages";
  const tables: (Omit<Table, "isFor"> & Partial<Table>)[] = [
    { name: "blocks", folder: "block-kit/messages", english: readEnglish("block-kit/messages") },
    {
      name: "editor",
      folder: "zorbel-gui/src/lib/locales/messages",
      english: editor,
      // An id added from the fixed wordings has no entry in messages, so the comparison is unequal
      // for it too and zh-cn is not asked for it.
      isFor: (language, id) =>
        // These come from Spanish, and a few wordings are Chinese from the start.
        !(language === "es-419" && id.startsWith("pq.")) && !(language === "zh-cn" && messages[id] !== editor[id]),
    },
    {
      name: "desktop",
      folder: "src-main/l10n/messages",
      english: readEnglish("src-main/l10n/messages"),
      // Only languages written from right to left are asked for a direction.
      isFor: (language, id) => id !== "direction" || isRtlLocale(language),
    },
    { name: "addons", folder: "zorbel-gui/src/addons/messages", english: await gatherAddonTexts(root) },
    {
      name: "addon-settings",
      folder: settings,
      english: { ...readEnglish(settings), ...recordTexts(builtinAddonManifests) },
    },
    {
      name: "packager",
      folder: "packager/locales/messages",
      english: { ...readEnglish("packager/locales/messages"), ...formerPackagerTexts, ...cloudBuildTexts },
      // Chinese is asked for the former texts but not the cloud build ones, and other languages
      // the reverse. A language that the packager doesn't list is asked for nothing.
      isFor: (language, id) =>
        packagerLanguages.some(([code]) => code === language) &&
        !Object.hasOwn(language.startsWith("zh") ? cloudBuildTexts : formerPackagerTexts, id),
    },
  ];
  // The gap files are read once here, as isFor runs for every text in every language.
  const gaps = new Map(["all", ...languages].map((language) => [language, gapsOf(language)]));
  const isGap = (language: string, table: TableName, id: string) => gaps.get(language)?.[table]?.includes(id) ?? false;
  return tables.map((table) => ({
    ...table,
    folder: path.join(root, table.folder),
    // The id has to be in the English table, or hasWords fails on undefined. The inner table still
    // has its own isFor, which replaces nothing but adds a last condition.
    isFor: (language, id) =>
      hasWords(table.english[id]!) &&
      !isGap("all", table.name, id) &&
      !isGap(language, table.name, id) &&
      (table.isFor?.(language, id) ?? true),
  }));
}
