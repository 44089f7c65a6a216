export { BorderedContextMenuItem, ContextMenu, ContextMenuItem, DangerousContextMenuItem } from "./context-menu.tsx";
export { ContextMenuTrigger } from "./context-menu-trigger.tsx";
export { hideContextMenus, isContextMenuOpen, showContextMenu } from "./open-menu.ts";
