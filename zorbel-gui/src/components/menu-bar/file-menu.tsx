import fileSvg from "lucide-static/icons/file.svg?raw";
import { useIntl } from "react-intl";
import { whiteIcon } from "#widgets/icons/index.ts";
import type { EditorProps } from "../../lib/editor-props.ts";
import type { ProjectFileSaver } from "../../lib/project/project-file-saver.ts";
import { sharedMessages } from "../../lib/shared-messages.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { closeFileMenu } from "../../reducers/menus.ts";
import { openRestorePointModal } from "../../reducers/modals.ts";
import { manualUpdateProject, remixProject, saveProjectAsCopy } from "../../reducers/project-state.ts";
import { MenuBarMenu } from "./menu-bar-menu.tsx";
import { MenuBarTitle } from "./menu-bar-title.tsx";
import { MenuEntries, type MenuEntry } from "./menu-entries.tsx";
import { saveFromMenu, startNewProject } from "./project-commands.ts";

const fileIcon = whiteIcon(fileSvg);

export function FileMenu(props: EditorProps) {
  const store = useEditorStore();
  const intl = useIntl();
  const fileName = useEditorState((state) => state.zorbelGui.pq.fileHandle?.name);

  const thenClose = (act?: () => void) => () => {
    act?.();
    store.dispatch(closeFileMenu());
  };
  const save = (run: (saver: ProjectFileSaver) => Promise<void>) => () => saveFromMenu(store, props, run);
  const canPickFile = Boolean(props.showSaveFilePicker);

  const groups: MenuEntry[][] = [
    [
      {
        label: { id: "gui.menuBar.new", defaultMessage: "New", description: "Starts a new project" },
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
      { label: sharedMessages.loadFromComputerTitle, run: () => props.onStartSelectingFileUpload?.() },
      {
        label: { id: "pq.saveTo", defaultMessage: "Save to {file}", description: "Saves to the open file" },
        values: { file: fileName ?? "" },
        when: canPickFile && fileName !== undefined,
        run: save((saver) => saver.saveToLastFile()),
      },
      {
        label: { id: "pq.saveAs", defaultMessage: "Save as...", description: "Saves to a new file" },
        when: canPickFile,
        run: save((saver) => saver.saveAsNew()),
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

  const title = intl.formatMessage({
    id: "gui.menuBar.file",
    defaultMessage: "File",
    description: "Title of the File menu",
  });
  return (
    <MenuBarMenu label={title} menu="fileMenu" title={<MenuBarTitle hasCaret icon={fileIcon} label={title} />}>
      <MenuEntries groups={groups} />
    </MenuBarMenu>
  );
}
