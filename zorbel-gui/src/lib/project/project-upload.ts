import type { IntlShape } from "react-intl";
import { closeFileMenu } from "../../reducers/menus.ts";
import type { ProjectFileHandle, ProjectSource } from "../../reducers/pq.ts";
import { getIsShowingWithoutId } from "../../reducers/project-state.ts";
import { setProjectTitle } from "../../reducers/project-title.ts";
import type { AppStore } from "../../reducers/store.ts";
import { chooseFiles } from "../choose-files.ts";
import type { EditorProps } from "../editor-props.ts";
import { loadProject, replaceProject, showProjectError } from "./load-project.ts";
import { mayReplaceProject } from "./may-replace-project.ts";
import { shortenTitle } from "./project-filename.ts";
import { hasUnsavedWork } from "./unsaved-work.ts";

const PROJECT_ENDINGS = [".zb", ".zb2", ".zb3"];

export const isProjectFile = ({ name }: File): boolean =>
  PROJECT_ENDINGS.some((ending) => name.toLowerCase().endsWith(ending));

/** The project title that a file's name gives; the empty text when the file has none of the known endings. */
export function getProjectTitleFromFilename(name: string): string {
  return shortenTitle(/^(.*)\.zb[23]?$/s.exec(name)?.[1] ?? "");
}

interface ChosenFile {
  file: ProjectSource;
  handle: ProjectFileHandle | null;
}

/** The browser's own dialog, where it has one that gives handles. */
const pagePicker = () => (globalThis as Pick<EditorProps, "showOpenFilePicker">).showOpenFilePicker?.bind(globalThis);

/** Lets the user choose a project file; null when they choose none. Rejects when it can't be read. */
export async function chooseProjectFile(
  showOpenFilePicker: EditorProps["showOpenFilePicker"] = pagePicker(),
): Promise<ChosenFile | null> {
  if (!showOpenFilePicker) return chooseWithFileField();
  try {
    const [handle] = await showOpenFilePicker({
      multiple: false,
      types: [{ description: "Zorbel Project", accept: { "*/*": PROJECT_ENDINGS } }],
    });
    return { file: await handle.getFile(), handle };
  } catch (error) {
    if ((error as Error)?.name === "AbortError") return null;
    throw error;
  }
}

async function chooseWithFileField(): Promise<ChosenFile | null> {
  const [file] = await chooseFiles(PROJECT_ENDINGS.join(","));
  return file ? { file, handle: null } : null;
}

/** Puts the project of a chosen file in place of the open one, unless the user wants to keep that. */
export async function loadChosenFile(store: AppStore, intl: IntlShape, chosen: ChosenFile, canSave: boolean) {
  const { dispatch } = store;
  const gui = () => store.getState().zorbelGui;
  const replacesWork = getIsShowingWithoutId(gui().projectState.loadingState) && hasUnsavedWork(store);
  const isAgreed = mayReplaceProject(intl, replacesWork);
  dispatch(closeFileMenu());
  if (!isAgreed) return;

  const { file, handle } = chosen;
  try {
    const load = async () => {
      const isWhole = await loadProject(gui().vm, await file.arrayBuffer());
      // Whoever waits for the project finds its title with it.
      if (file.name) dispatch(setProjectTitle(getProjectTitleFromFilename(file.name)));
      return isWhole;
    };
    const isOwnFile = file.name.endsWith(".zb3");
    if (!(await replaceProject(store, load, { canSave, file: isOwnFile ? handle : null }))) return;
    gui().vm.runtime.renderer?.draw();
  } catch (error) {
    showProjectError(store, error);
  }
}
