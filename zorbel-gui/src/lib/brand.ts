import { WEBSITE } from "./addresses.ts";

/** The application's name in full, as texts and window titles show it. */
export const APP_NAME = "Kelvra Desktop";

export const brandInfo = {
  name: "Kelvra",
  url: WEBSITE,
  git: { repository: null, lastCommit: null, lastFetch: null },
};

/** Tells why a project that is not shared cannot be opened by its number. */
export const UNSHARED_PROJECTS_HELP = `${WEBSITE}/help/unshared-projects`;

/** Where a finished project becomes a program of its own. */
export const PACKAGER_URL = `${WEBSITE}/packager`;
