/*
 * Holds the wording of the restore point dialog and of the questions and alerts around it, as
 * plain descriptors that callers pass to intl.formatMessage. The names in braces must match the
 * values handed over there: error for loadError and exportError, projectTitle for confirmDelete, n
 * for missingAssets.
 */
import type { MessageDescriptor } from "react-intl";

/**
 * Checking with satisfies, rather than declaring the type, keeps the exact keys known, so a
 * misspelt messages.loadError fails to compile. In missingAssets the plural form is chosen by n: 1
 * gives "1 costume or sound is missing", 3 gives "3 costumes or sounds are missing".
 */
export const messages = {
  title: {
    id: "pq.restorePoints.title",
    defaultMessage: "Restore Points",
    description: "Title of the restore point dialog",
  },
  never: { id: "pq.restorePoints.never", defaultMessage: "never", description: "How often restore points are taken" },
  oneMinute: {
    id: "pq.restorePoints.1minute",
    defaultMessage: "every minute",
    description: "How often restore points are taken",
  },
  minutes: {
    id: "pq.restorePoints.minutes",
    defaultMessage: "every {n} minutes",
    description: "How often restore points are taken",
  },
  loadError: {
    id: "pq.restorePoints.error",
    defaultMessage: "Error loading restore point: {error}",
    description: "A restore point could not be loaded",
  },
  confirmLoad: {
    id: "pq.restorePoints.confirmLoad",
    defaultMessage: "You have unsaved changes. Replace existing project?",
    description: "Question before a restore point is loaded",
  },
  confirmDelete: {
    id: "pq.restorePoints.confirmDelete",
    defaultMessage: 'Are you sure you want to delete "{projectTitle}"? This cannot be undone.',
    description: "Question before a restore point is deleted",
  },
  confirmDeleteAll: {
    id: "pq.restorePoints.confirmDeleteAll",
    defaultMessage: "Are you sure you want to delete ALL restore points? This cannot be undone.",
    description: "Question before all restore points are deleted",
  },
  exportError: {
    id: "pq.restorePoints.exportError",
    defaultMessage: "Error exporting restore point: {error}",
    description: "A restore point could not be exported",
  },
  missingAssets: {
    id: "pq.restorePoints.missingAssets",
    defaultMessage:
      "{n, plural, one {# costume or sound is} other {# costumes or sounds are}} missing from this restore point. Everything else has been exported.",
    description: "An exported restore point is incomplete",
  },
} satisfies Record<string, MessageDescriptor>;
