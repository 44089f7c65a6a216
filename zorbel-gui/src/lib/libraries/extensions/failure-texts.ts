import { formatText, toldTexts } from "../../format-text.ts";
import { sharedMessages } from "../../shared-messages.ts";

const description = "Why an extension could not be looked up or imported";

/** Look-up and import tell in these words what went wrong; an extension has its own. */
export const inLanguage = toldTexts([
  { id: "pq.vantleExtensionModal.noId", defaultMessage: "Please enter an extension ID.", description },
  { id: "pq.vantleExtensionModal.noVersion", defaultMessage: "Please select a valid version.", description },
  {
    id: "pq.vantleExtensionModal.noVersions",
    defaultMessage: "No versions found for this extension.",
    description,
  },
  {
    id: "pq.vantleExtensionModal.noAddress",
    defaultMessage: "The latest version does not include an asset URL.",
    description,
  },
  { id: "pq.vantleExtensionModal.refused", defaultMessage: "HTTP error! status: {status}", description },
]);

/** The same failures in the words of the library and of the extension manager. */
const inKnownWords = (message: string): string =>
  message
    .replace("for this Vantle extension.", "for this extension.")
    .replace(/^(?:Vantle metadata HTTP error! status|Failed to fetch \w+ extension source):/, "HTTP error! status:");

/** Extensions tell in their own words what is wrong, so the user's language comes first. */
export function describeImportFailure(error: unknown): string {
  const { message } = error as Error;
  const known = inKnownWords(message);
  const told = inLanguage(known);
  return `${formatText(sharedMessages.importError)} ${told === known ? message : told}`;
}
