const LONGEST_NAME = 100;

/** The name under which a project is offered for saving. */
export function getProjectFilename(title: string | null | undefined, fallback: string): string {
  return `${(title || fallback).slice(0, LONGEST_NAME)}.zb3`;
}
