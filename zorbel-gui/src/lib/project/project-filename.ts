const LONGEST_TITLE = 100;

/** Cuts a long title, but no sign in two. */
export const shortenTitle = (title: string): string => title.slice(0, LONGEST_TITLE).replace(/\p{Surrogate}$/u, "");

/** The name under which a project is offered for saving. */
export function getProjectFilename(title: string | null | undefined, fallback: string): string {
  return `${shortenTitle(title || fallback)}.zb3`;
}
