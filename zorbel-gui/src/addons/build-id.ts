/** Tells the pages of this build from those of others. Only pages of one build exchange add-on settings. */
export const buildId: string = import.meta.env.BUILD_ID ?? "development";
