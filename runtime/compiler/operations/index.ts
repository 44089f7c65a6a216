/*
 * Merges three tables of block translations for lookup by opcode.
 */
import { dataTranslations } from "./data.ts";
import { operatorTranslations } from "./operators.ts";
import { targetTranslations } from "./target.ts";
import type { Translation, Translations } from "./translation.ts";

const translations: Translations = { ...operatorTranslations, ...dataTranslations, ...targetTranslations };

/**
 * Own keys alone count, so "constructor" gives undefined and not an inherited member.
 */
export const translationOf = (opcode: string): Translation | undefined =>
  Object.hasOwn(translations, opcode) ? translations[opcode] : undefined;
