import { useEffect, useRef } from "react";
import { useIntl } from "react-intl";
import type { EditorProps } from "../../lib/editor-props.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";
import type { MenuCommands } from "./menu-entries.tsx";

const isMac = /mac/i.test(globalThis.navigator?.platform ?? "");

/** Keyboards for other scripts, such as the Arabic one, tell the Latin letter of a key only by its code. */
const letterOf = ({ key, keyCode }: KeyboardEvent) =>
  (key > "\u024f" ? String.fromCharCode(keyCode) : key).toLowerCase();

/** Runs the commands of the menus by keyboard, wherever the focus is. Shift and Alt make no difference. */
export function useShortcuts(menus: MenuCommands[], props: EditorProps): void {
  const store = useEditorStore();
  const intl = useIntl();
  const latest = useRef({ intl, props });
  latest.current = { intl, props };
  useEffect(() => {
    const handleKeyDown = (event: KeyboardEvent) => {
      if (!(isMac ? event.metaKey : event.ctrlKey)) return;
      const context = { ...latest.current, gui: store.getState().zorbelGui, store };
      const entries = menus.flatMap((commands) => commands(context).flat());
      const entry = entries.find(({ shortcut, when = true }) => when && shortcut === letterOf(event));
      if (!entry) return;
      event.preventDefault();
      // A key held down would start one save after another.
      if (!event.repeat) entry.run();
    };
    document.addEventListener("keydown", handleKeyDown);
    return () => document.removeEventListener("keydown", handleKeyDown);
  }, [menus, store]);
}
