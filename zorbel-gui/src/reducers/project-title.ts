import { slice } from "./slice.ts";

export const projectTitleInitialState = "";

const SET_PROJECT_TITLE = "projectTitle/SET_PROJECT_TITLE";

export const projectTitleReducer = slice<string>(projectTitleInitialState, {
  [SET_PROJECT_TITLE]: (_state, { title }) => title,
});

export const setProjectTitle = (title: string) => ({ type: SET_PROJECT_TITLE, title });
