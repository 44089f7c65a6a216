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
