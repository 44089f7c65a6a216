import { slice } from "#widgets/slice.ts";

const SET_PROJECT_TITLE = "projectTitle/SET_PROJECT_TITLE";

export const projectTitleReducer = slice<string>("", {
  [SET_PROJECT_TITLE]: (_state, { title }) => title,
});

export const setProjectTitle = (title: string) => ({ type: SET_PROJECT_TITLE, title });
