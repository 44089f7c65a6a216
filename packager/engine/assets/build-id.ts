/** The scripts of packaged pages end with it: this build, and the mark. */
const MARK = "=^..^=";

/** Of this build, which wrote it into those scripts as well. */
export const BUILD_ID: string = import.meta.env?.BUILD_ID ?? "";

/** Texts without the mark are not from us, and may be anything. */
export const verifyBuildId = (buildId: string, text: string): boolean =>
  !text.endsWith(MARK) || text.endsWith(`${buildId} ${MARK}`);
