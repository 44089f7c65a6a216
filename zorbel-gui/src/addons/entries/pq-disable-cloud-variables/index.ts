import type { AddonPublicAPI, AddonResources } from "../../api.ts";

/** The user can still switch them on again. */
const userscript = ({ addon: { tab } }: AddonPublicAPI): void =>
  tab.redux.dispatch({ type: "pq/SET_CLOUD", cloud: false });

export const resources: AddonResources = { "userscript.js": userscript };
