import { slice } from "#widgets/slice.ts";

const SET_PROJECT_CHANGED = "zorbel-gui/project-changed/SET_PROJECT_CHANGED";

export const projectChangedReducer = slice<boolean>(false, {
  [SET_PROJECT_CHANGED]: (_state, { changed }) => changed,
});

export const setProjectChanged = () => ({ type: SET_PROJECT_CHANGED, changed: true });
export const setProjectUnchanged = () => ({ type: SET_PROJECT_CHANGED, changed: false });
