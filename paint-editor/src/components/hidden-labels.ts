import { useSession } from "../session/session.ts";

/** Languages whose words are too long for the captions of the icon buttons. */
const hideLabelLocales: readonly string[] =
  "ab ca cy de et el ga gd gl mi nl ja ja-Hira nb nn rap th sr sk sl fi sv sw vi tr uk".split(" ");

/** Which icon buttons leave their caption to the tooltip: all of them, or those with long ones. */
export function useHiddenLabels(): { all: boolean; long: boolean } {
  const { locale = "en" } = useSession().host();
  return { all: hideLabelLocales.includes(locale), long: locale !== "en" };
}
