/*
 * Keeps one open flag per menu and uses a tree of the menus to decide which other flags must fall
 * when one changes. An action names a menu, findMenu locates it with its parent, and the reducer
 * then clears whole branches through allClosed. The flags themselves are flat, so the nesting
 * exists only in the tree. The creators and selectors at the end are the two actions and one
 * lookup bound to a menu name.
 */
import { action, slice } from "#widgets/slice.ts";
import type { RootState } from "./store.ts";

interface MenuNode {
  id: string;
  children?: readonly MenuNode[];
}

/** The menus of the menu bar. One menu of a level is open at a time, and a submenu only together with its parent. */
const menuTree: MenuNode = {
  id: "root",
  children: [
    { id: "errorsMenu" },
    { id: "settingsMenu", children: [{ id: "languageMenu" }, { id: "accentMenu" }, { id: "blocksThemeMenu" }] },
    { id: "fileMenu" },
    { id: "editMenu" },
    { id: "modeMenu" },
    { id: "loginMenu" },
    { id: "accountMenu" },
    { id: "aboutMenu" },
  ],
};

/**
 * Each key needs a node of the same id in menuTree. The ids there are plain strings, so the
 * compiler does not notice a missing one, and opening or closing such a menu would leave the state
 * as it was.
 */
const initialState = {
  aboutMenu: false,
  accountMenu: false,
  editMenu: false,
  fileMenu: false,
  languageMenu: false,
  loginMenu: false,
  modeMenu: false,
  settingsMenu: false,
  accentMenu: false,
  blocksThemeMenu: false,
  errorsMenu: false,
};
export type MenusState = typeof initialState;
export type MenuName = keyof MenusState;

/**
 * For settingsMenu this gives settingsMenu, languageMenu, accentMenu and blocksThemeMenu, the node
 * itself first.
 */
const withDescendants = (node: MenuNode): string[] => [node.id, ...(node.children ?? []).flatMap(withDescendants)];

/** The node with its parent, or nothing for an unknown id. */
function findMenu(id: string, parent = menuTree): { node: MenuNode; parent: MenuNode } | undefined {
  // Only children are compared, so "root" is never found. That way each result has a parent, and
  // no flag called root gets into the state.
  for (const node of parent.children ?? []) {
    const found = node.id === id ? { node, parent } : findMenu(id, node);
    if (found) return found;
  }
}

const allClosed = (nodes: readonly MenuNode[]) =>
  Object.fromEntries(nodes.flatMap(withDescendants).map((id) => [id, false]));

export const openMenu = action("zorbel-gui/menus/OPEN_MENU", (menu: MenuName) => ({ menu }));
export const closeMenu = action("zorbel-gui/menus/CLOSE_MENU", (menu: MenuName) => ({ menu }));

export const menusReducer = slice(initialState)
  .on(openMenu, (state, { menu }) => {
    const found = findMenu(menu);
    if (!found) return state;
    // Closes the siblings with all beneath them, then sets the menu itself. Opening fileMenu
    // clears settingsMenu and an open accentMenu; opening languageMenu clears accentMenu and
    // blocksThemeMenu but does not touch settingsMenu, which is its parent and no sibling. The
    // parent is sure to have children, since the node was found among them.
    return { ...state, ...allClosed(found.parent.children!.filter((node) => node !== found.node)), [menu]: true };
  })
  .on(closeMenu, (state, { menu }) => {
    const found = findMenu(menu);
    // Takes the submenus along: closing settingsMenu also clears its three children, so none of
    // them is still open when it is opened next.
    return found ? { ...state, ...allClosed([found.node]) } : state;
  });

const open = (menu: MenuName) => () => openMenu(menu);
const close = (menu: MenuName) => () => closeMenu(menu);
const isOpen = (menu: MenuName) => (state: RootState) => state.zorbelGui.menus[menu];

export const openAboutMenu = open("aboutMenu");
export const closeAboutMenu = close("aboutMenu");
export const aboutMenuOpen = isOpen("aboutMenu");
export const openAccountMenu = open("accountMenu");
export const closeAccountMenu = close("accountMenu");
export const accountMenuOpen = isOpen("accountMenu");
export const openEditMenu = open("editMenu");
export const closeEditMenu = close("editMenu");
export const editMenuOpen = isOpen("editMenu");
export const openFileMenu = open("fileMenu");
export const closeFileMenu = close("fileMenu");
export const fileMenuOpen = isOpen("fileMenu");
export const openLoginMenu = open("loginMenu");
export const closeLoginMenu = close("loginMenu");
export const loginMenuOpen = isOpen("loginMenu");
export const openModeMenu = open("modeMenu");
export const closeModeMenu = close("modeMenu");
export const modeMenuOpen = isOpen("modeMenu");
export const openSettingsMenu = open("settingsMenu");
export const closeSettingsMenu = close("settingsMenu");
export const settingsMenuOpen = isOpen("settingsMenu");
export const openErrorsMenu = open("errorsMenu");
export const closeErrorsMenu = close("errorsMenu");
export const errorsMenuOpen = isOpen("errorsMenu");
// Submenus of the settings menu close with it.
export const openLanguageMenu = open("languageMenu");
export const languageMenuOpen = isOpen("languageMenu");
export const openAccentMenu = open("accentMenu");
export const accentMenuOpen = isOpen("accentMenu");
export const openBlocksThemeMenu = open("blocksThemeMenu");
export const blocksThemeMenuOpen = isOpen("blocksThemeMenu");
