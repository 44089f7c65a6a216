/*
 * Gathers the product's name and website; the git fields are null.
 */
import { addresses, BRAND } from "#distribution/product.ts";

export const brandInfo = {
  name: BRAND,
  url: addresses.website,
  git: { repository: null, lastCommit: null, lastFetch: null },
};
