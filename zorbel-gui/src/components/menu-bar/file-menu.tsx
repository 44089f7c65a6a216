/*
 * Puts the File menu together from what the host allows and whether a file is open. `fileCommands`
 * returns groups of entries, in which `when` ties an entry to a capability, and `FileMenu` passes
 * the function to `MenuEntries`. Saving to the project server goes through store actions, while
 * saving to the computer goes through `saveProject` and a `ProjectFileSaver`. Most entries that
 * need the menu closed afterwards are wrapped in `thenClose`.
 */
import fileSvg from "lucide-static/icons/file.svg?raw";
import { useIntl } from "react-intl";
import { whiteIcon } from "#widgets/icons/index.ts";
import type { EditorProps } from "../../lib/editor-props.ts";
import type { ProjectFileSaver } from "../../lib/project/project-file-saver.ts";
import { sharedMessages } from "../../lib/shared-messages.ts";
import { closeFileMenu } from "../../reducers/menus.ts";
import { openRestorePointModal } from "../../reducers/modals.ts";
import { manualUpdateProject, remixProject, saveProjectAsCopy } from "../../reducers/project-state.ts";
import { MenuBarMenu } from "./menu-bar-menu.tsx";
import { MenuBarTitle } from "./menu-bar-title.tsx";
import { type MenuCommands, MenuEntries } from "./menu-entries.tsx";
import { saveProject, startNewProject } from "./project-commands.ts";

const fileIcon = whiteIcon(fileSvg);

/**
 * The entries are computed anew from each context, so labels and shortcuts follow the open file.
 */
export const fileCommands: MenuCommands = ({ gui, intl, props, store }) => {
  // Decides between two ways of saving: with a picker the project can be written back to a chosen
  // file, without one it can only be downloaded.
  const canPickFile = Boolean(props.showSaveFilePicker);
  // Also fills the `{file}` placeholder of "Save to {file}"; it may be undefined, but then that
  // entry's `when` is false.
  const fileName = gui.pq.fileHandle?.name;
  // Decides who gets the "s" key, which belongs to one entry among those whose `when` holds. With
  // an open file it is "Save to {file}", with a picker but no file "Save as...", and without a
  // picker the download. A change to one of these conditions has to keep the other two in step.
  const hasFile = canPickFile && fileName !== undefined;
  // Returns a handler and runs nothing yet. `act` may be undefined because the host's callbacks
  // are optional. It is called without arguments and not awaited, so the menu closes while a
  // longer action is still going on.
  const thenClose = (act?: () => void) => () => {
    act?.();
    store.dispatch(closeFileMenu());
  };
  // Wraps one method of the saver as a handler. The saver is supplied by `saveProject`, so the
  // entries only say which kind of saving they want.
  const save = (run: (saver: ProjectFileSaver) => Promise<void>) => () => saveProject(store, props, run);

  return [
    [
      {
        label: { id: "gui.menuBar.new", defaultMessage: "New", description: "Starts a new project" },
        // Not wrapped in `thenClose`: the store is handed to `startNewProject`, and nothing in
        // this list closes the menu for it.
        run: () => startNewProject(store, intl, props),
      },
      {
        label: { id: "pq.menuBar.newWindow", defaultMessage: "New window", description: "Opens another window" },
        when: Boolean(props.onClickNewWindow),
        run: thenClose(props.onClickNewWindow),
      },
    ],
    [
      {
        label: { id: "gui.menuBar.saveNow", defaultMessage: "Save now", description: "Saves to the project server" },
        when: Boolean(props.canSave),
        run: thenClose(() => store.dispatch(manualUpdateProject())),
      },
      {
        label: {
          id: "gui.menuBar.saveAsCopy",
          defaultMessage: "Save as a copy",
          description: "Saves a copy to the project server",
        },
        when: Boolean(props.canCreateCopy),
        run: thenClose(() => store.dispatch(saveProjectAsCopy())),
      },
      {
        label: { id: "gui.menuBar.remix", defaultMessage: "Remix", description: "Makes a version of one's own" },
        when: Boolean(props.canRemix),
        run: thenClose(() => store.dispatch(remixProject())),
      },
    ],
    [
      // Closes the menu itself, once a file has been chosen.
      {
        label: sharedMessages.loadFromComputerTitle,
        shortcut: "o",
        // Without a handler from the host this does nothing, although the entry has no `when` that
        // would depend on it.
        run: () => props.onStartSelectingFileUpload?.(),
      },
      {
        label: { id: "pq.saveTo", defaultMessage: "Save to {file}", description: "Saves to the open file" },
        file: fileName,
        shortcut: "s",
        when: hasFile,
        run: save((saver) => saver.saveToLastFile()),
      },
      {
        label: { id: "pq.saveAs", defaultMessage: "Save as...", description: "Saves to a new file" },
        shortcut: hasFile ? undefined : "s",
        when: canPickFile,
        // Without a file this is what the key for saving does, and the first file may be on its way.
        run: save((saver) => (hasFile ? saver.saveAsNew() : saver.saveToLastFileOrNew())),
      },
      {
        label: canPickFile
          ? {
              id: "pq.oldDownload",
              defaultMessage: "Save to separate file...",
              description: "Saves a copy and stays with the open file",
            }
          : {
              id: "gui.menuBar.downloadToComputer",
              defaultMessage: "Save to your computer",
              description: "Downloads the project",
            },
        shortcut: canPickFile ? undefined : "s",
        run: save((saver) => saver.downloadProject()),
      },
    ],
    [
      {
        label: { id: "pq.menuBar.package", defaultMessage: "Package project", description: "Opens the packager" },
        when: Boolean(props.onClickPackager),
        run: thenClose(props.onClickPackager),
      },
    ],
    [
      {
        label: { id: "pq.menuBar.restorePoints", defaultMessage: "Restore points", description: "Opens their dialog" },
        run: thenClose(() => store.dispatch(openRestorePointModal())),
      },
    ],
  ];
};

/**
 * The props go on unchanged to `MenuEntries`, since the commands read the host's permissions and
 * callbacks from them.
 */
export function FileMenu(props: EditorProps) {
  const title = useIntl().formatMessage({
    id: "gui.menuBar.file",
    defaultMessage: "File",
    description: "Title of the File menu",
  });
  return (
    <MenuBarMenu label={title} menu="fileMenu" title={<MenuBarTitle hasCaret icon={fileIcon} label={title} />}>
      <MenuEntries commands={fileCommands} props={props} />
    </MenuBarMenu>
  );
}
