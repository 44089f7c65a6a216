import { addresses, BRAND } from "#distribution/product.ts";

/** The name of the packager's window, and of what packages say about where they come from. */
export const APP_NAME = `${BRAND} Packager`;
export const PACKAGER_VERSION = "v3.1.0";
export const WEBSITE = addresses.packager;
export const ACCENT_COLOR = "#00BAAD";
export const COPYRIGHT_NOTICE = `Copyright (C) 2027 the authors of ${BRAND}. The runtime may be used and passed on as part of packaged projects.`;

// Links without an address are not shown.
export const SOURCE_CODE = addresses.sourceCode;
export const DONATE = null as string | null;
export const FEEDBACK_PRIMARY = { name: "QQ", link: addresses.chat };
export const FEEDBACK_SECONDARY = {
  name: addresses.website && new URL(addresses.website).host,
  link: addresses.problemReport,
};
export const DOCS_BASE_URL = addresses.documentation;
