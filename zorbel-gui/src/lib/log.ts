import { createLogger } from "#runtime/util/logger.ts";

/** The editor's console logger. */
export const guiLog = createLogger("gui");
