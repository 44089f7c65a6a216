/*
 * Checks which settings win, and that each region is followed by its bare language.
 */
import { expect, test } from "vitest";
import { systemLanguages } from "./languages.ts";

// An empty LC_ALL counts as unset; a machine locale yields nothing, even with LANGUAGE.
test.each<[Record<string, string>, string]>([
  [{ LANG: "de_DE.UTF-8" }, "de-DE,de,en"],
  [{ LANG: "en_US.UTF-8", LC_ALL: "", LC_MESSAGES: "zh_CN.UTF-8" }, "zh-CN,zh,en"],
  [{ LANG: "ar_EG", LANGUAGE: "fr_CH:fr" }, "fr-CH,fr,ar-EG,ar,en"],
  [{ LANG: "sr_RS@latin", LC_ALL: "" }, "sr-RS,sr,en"],
  [{ LANG: "C.UTF-8", LANGUAGE: "de" }, ""],
  [{ LANG: "POSIX" }, ""],
  [{}, ""],
])("%j means %s", (env, languages) => expect(systemLanguages(env).join()).toBe(languages));
