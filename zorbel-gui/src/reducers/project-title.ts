/*
 * Holds the project title as a bare string that setProjectTitle replaces whole.
 */
import { action, slice } from "#widgets/slice.ts";

export const setProjectTitle = action("projectTitle/SET_PROJECT_TITLE", (title: string) => ({ title }));

export const projectTitleReducer = slice("").on(setProjectTitle, (_state, { title }) => title);
