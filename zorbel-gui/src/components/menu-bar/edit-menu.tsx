import pencilSvg from "lucide-static/icons/pencil.svg?raw";
import { useIntl } from "react-intl";
import { whiteIcon } from "#widgets/icons/index.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { closeEditMenu } from "../../reducers/menus.ts";
import { openSettingsModal } from "../../reducers/modals.ts";
import {
  cloudToggler,
  deletionRestorer,
  framerateToggler,
  turboModeToggler,
  usernameChanger,
} from "./edit-commands.ts";
import { MenuBarMenu } from "./menu-bar-menu.tsx";
import { MenuBarTitle } from "./menu-bar-title.tsx";
import { MenuEntries } from "./menu-entries.tsx";

const editIcon = whiteIcon(pencilSvg);

export function EditMenu() {
  const title = useIntl().formatMessage({
    id: "gui.menuBar.edit",
    defaultMessage: "Edit",
    description: "Title of the Edit menu",
  });
  return (
    <MenuBarMenu label={title} menu="editMenu" title={<MenuBarTitle hasCaret icon={editIcon} label={title} />}>
      <EditEntries />
    </MenuBarMenu>
  );
}

/** Switches leave the menu open, so that their new label can be seen. */
function EditEntries() {
  const store = useEditorStore();
  const intl = useIntl();
  const gui = useEditorState((state) => state.zorbelGui);
  const context = { store, intl, gui };
  return (
    <MenuEntries
      groups={[
        [deletionRestorer(context)],
        [turboModeToggler(context), framerateToggler(context), usernameChanger(context), cloudToggler(context)],
        [
          {
            label: {
              id: "pq.menuBar.moreSettings",
              defaultMessage: "Advanced Settings",
              description: "Opens the settings of the running project",
            },
            run: () => {
              store.dispatch(closeEditMenu());
              store.dispatch(openSettingsModal());
            },
          },
        ],
      ]}
    />
  );
}
