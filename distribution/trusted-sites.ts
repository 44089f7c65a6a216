// What extensions may do without a question to the user. Every entry here is a decision for all users.

import { addresses } from "./product.ts";

/**
 * Extensions whose address begins like this run without the sandbox, and projects bring them along unasked. No address
 * of the user's own machine or network belongs here: a stranger's project could name it, too.
 */
export const trustedExtensionURLPrefixes = addresses.extensionGallery ? [addresses.extensionGallery] : [];

/** Where extensions may send requests without a question. */
export const trustedFetchOrigins = {
  exact: [
    "https://raw.githubusercontent.com",
    "https://gist.githubusercontent.com",
    "https://api.github.com",
    "https://gitlab.com",
    "https://api.gamejolt.com",
    "https://httpbin.org",
  ],
  /** All sites below these domains. */
  endings: [".srht.site", ".itch.io"],
};
