import { spawnSync } from "node:child_process";

/** "de_CH.UTF-8@euro" as pages write it: "de-CH". Empty for the languages of machines. */
function toTag(name: string): string {
  const [, language, region] = /^([a-z]{2,3})(?:_([A-Z]{2}|\d{3}))?(?=[.@]|$)/.exec(name) ?? [];
  return region ? `${language}-${region}` : (language ?? "");
}

/**
 * What the user reads, best first, as the system's settings say. The browser would leave out all languages in which it
 * has no texts of its own, and some systems install it with English alone.
 */
export function systemLanguages(env: NodeJS.ProcessEnv = process.env): string[] {
  const main = toTag(env.LC_ALL || env.LC_MESSAGES || env.LANG || "");
  if (main === "") return [];
  const tags = [...(env.LANGUAGE ?? "").split(":").map(toTag), main].filter((tag) => tag !== "");
  return [...new Set([...tags.flatMap((tag) => [tag, tag.split("-")[0]!]), "en"])];
}

/** What the locale of machines calls its letters. */
const ENGLISH_LETTERS = "ANSI_X3.4-1968";

/**
 * The settings may name a locale that the system lacks, or none. The browser would then know English letters alone, and
 * give up the name of every file that has others.
 */
export function browserEnvironment(env: NodeJS.ProcessEnv = process.env): NodeJS.ProcessEnv {
  if (process.platform !== "linux") return env;
  const { stdout } = spawnSync("locale", ["charmap"], { env, encoding: "utf8" });
  if (stdout?.trim() !== ENGLISH_LETTERS) return env;
  // The browser's own texts stay in the user's language.
  const languages = env.LANGUAGE || env.LC_ALL || env.LC_MESSAGES || env.LANG;
  return { ...env, LC_ALL: "C.UTF-8", ...(languages && { LANGUAGE: languages }) };
}
