import { addresses, BRAND } from "#distribution/product.ts";

/** The name of the packager's window, and of what packages say about where they come from. */
export const APP_NAME = `${BRAND} Packager`;
export const WEBSITE = addresses.packager;
export const ACCENT_COLOR = "#00BAAD";
export const COPYRIGHT_NOTICE = `Copyright (C) 2027 the authors of ${BRAND}. The runtime may be used and passed on as part of packaged projects.`;
