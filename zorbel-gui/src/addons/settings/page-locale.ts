import { readStored } from "../../lib/local-storage.ts";

/** The language chosen in the editor, else the one that the address names, else the system's, if it is a candidate. */
export function detectLocale(
  candidates: string[],
  query = location.search,
  systemLanguage = navigator.language,
): string {
  const find = (locale?: string | null) =>
    candidates.find((candidate) => candidate.toLowerCase() === locale?.toLowerCase());
  const parameters = new URLSearchParams(query);
  const asked = [...parameters.getAll("locale"), ...parameters.getAll("lang")].find((value) => value !== "");
  const [base] = systemLanguage.split("-");
  return find(readStored("pq:language")) ?? find(asked) ?? find(systemLanguage) ?? find(base) ?? "en";
}
