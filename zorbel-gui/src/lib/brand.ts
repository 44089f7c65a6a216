import { WEBSITE } from "./addresses.ts";

/** The application's name in full, as texts and window titles show it. */
export const APP_NAME = "Kelvra Desktop";

export const brandInfo = {
  name: "Kelvra",
  url: WEBSITE,
  git: { repository: null, lastCommit: null, lastFetch: null },
};
