import type { AddonTab } from "../tab/tab.ts";

/** Whether the editor is in English at the moment. */
export const isEnglish = ({ redux }: AddonTab): boolean => /^en\b/.test(redux.state.locales.locale);
