import type { IntlShape, MessageDescriptor } from "react-intl";

/** How far a long operation is. `message` is in the editor's language. */
export interface GitProgressEvent {
  phase: string;
  message: string;
  completed: number;
  total: number;
}
export type OnProgress = (event: GitProgressEvent) => void;

/** What operations say while they work, and the message of the first commit. */
export const gitMessages = {
  writeProject: { id: "pq.git.writeProject", defaultMessage: "Writing project files…", description: "Progress" },
  writeScripts: {
    id: "pq.git.writeScripts",
    defaultMessage: "Writing scripts for {spriteName}…",
    description: "Progress",
  },
  writeCostumes: {
    id: "pq.git.writeCostumes",
    defaultMessage: "Writing costumes for {spriteName}…",
    description: "Progress",
  },
  writeSounds: {
    id: "pq.git.writeSounds",
    defaultMessage: "Writing sounds for {spriteName}…",
    description: "Progress",
  },
  writeMetadata: {
    id: "pq.git.writeMetadata",
    defaultMessage: "Writing metadata for {spriteName}…",
    description: "Progress",
  },
  computing: { id: "pq.git.computing", defaultMessage: "Computing file status…", description: "Progress" },
  staging: { id: "pq.git.staging", defaultMessage: "Staging files…", description: "Progress" },
  initializing: { id: "pq.git.initializing", defaultMessage: "Initializing repository…", description: "Progress" },
  savingSnapshot: { id: "pq.git.savingSnapshot", defaultMessage: "Saving project snapshot…", description: "Progress" },
  commit: { id: "pq.git.commit", defaultMessage: "Creating commit…", description: "Progress" },
  initialCommit: {
    id: "pq.git.initialCommit",
    defaultMessage: "Initial commit",
    description: "Message of the first commit",
  },
  secondVersion: {
    id: "pq.git.secondVersion",
    defaultMessage: "This is how the others changed the script. Delete the version that you do not need.",
    description: "Comment at a script that two people have changed",
  },
} satisfies Record<string, MessageDescriptor>;

let intl: IntlShape | null = null;

/** The git window hands over the editor's language each time that it is drawn. */
export function setGitLanguage(language: IntlShape): void {
  intl = language;
}

/** The text in the editor's language, in English as long as the window was never open. */
export function formatGitMessage(message: MessageDescriptor, values: Record<string, string> = {}): string {
  if (intl) return intl.formatMessage(message, values);
  return String(message.defaultMessage).replace(/\{(\w+)\}/g, (_, name) => values[name] ?? "");
}
