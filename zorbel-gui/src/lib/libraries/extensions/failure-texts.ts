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

/** Extensions tell in their own words what is wrong, so the user's language comes first. */
export const describeImportFailure = (error: unknown): string =>
  `${formatText(sharedMessages.importError)} ${inLanguage((error as Error).message)}`;
