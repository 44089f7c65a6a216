/*
 * Puts the Edit menu together. `editCommands` turns the current context into groups of entries,
 * some made in `edit-commands.ts` and some written here. `EditMenu` does not call it but passes it
 * to `MenuEntries` with the editor's props. The entries that open dialogs close the menu
 * themselves, since the open state is kept in the store.
 */
import pencilSvg from "lucide-static/icons/pencil.svg?raw";
import { useIntl } from "react-intl";
import { whiteIcon } from "#widgets/icons/index.ts";
import type { EditorProps } from "../../lib/editor-props.ts";
import { openCollaborationModal } from "../../reducers/collaboration.ts";
import { closeEditMenu } from "../../reducers/menus.ts";
import { openGitModal, openSettingsModal } from "../../reducers/modals.ts";
import {
  cloudToggler,
  deletionRestorer,
  framerateToggler,
  turboModeToggler,
  usernameChanger,
} from "./edit-commands.ts";
import { MenuBarMenu } from "./menu-bar-menu.tsx";
import { MenuBarTitle } from "./menu-bar-title.tsx";
import { type MenuCommands, MenuEntries } from "./menu-entries.tsx";

/**
 * Made once when the module loads, so that each render uses the same icon.
 */
const editIcon = whiteIcon(pencilSvg);

/** Switches leave the menu open, so that their new label can be seen. */
export const editCommands: MenuCommands = (context) => [
  [deletionRestorer(context)],
  [
    turboModeToggler(context),
    framerateToggler(context),
    usernameChanger(context),
    cloudToggler(context),
    {
      label: { id: "pq.menuBar.git", defaultMessage: "Git", description: "Menu bar item for Git version control" },
      run: () => {
        // The menu is closed first and the dialog opened second; the other dialog entries in this
        // list keep the same order.
        context.store.dispatch(closeEditMenu());
        context.store.dispatch(openGitModal());
      },
    },
    {
      label: {
        id: "pq.menuBar.collaboration",
        defaultMessage: "Collaboration",
        description: "Menu bar item for working on one project with others",
      },
      run: () => {
        context.store.dispatch(closeEditMenu());
        // This dialog has its open state in the collaboration reducer, not with the other modals.
        context.store.dispatch(openCollaborationModal());
      },
    },
  ],
  [
    {
      label: {
        id: "pq.menuBar.moreSettings",
        defaultMessage: "Advanced Settings",
        description: "Opens the settings of the running project",
      },
      // Nothing happens to the settings here; the entry only asks the store to show their dialog.
      run: () => {
        context.store.dispatch(closeEditMenu());
        context.store.dispatch(openSettingsModal());
      },
    },
  ],
];

export function EditMenu(props: EditorProps) {
  // The translated title is used twice: as the accessible name of the menu and as the visible text
  // beside the icon.
  const title = useIntl().formatMessage({
    id: "gui.menuBar.edit",
    defaultMessage: "Edit",
    description: "Title of the Edit menu",
  });
  return (
    <MenuBarMenu label={title} menu="editMenu" title={<MenuBarTitle hasCaret icon={editIcon} label={title} />}>
      <MenuEntries commands={editCommands} props={props} />
    </MenuBarMenu>
  );
}
