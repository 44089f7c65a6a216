import { useIntl } from "react-intl";
import type { EditorProps } from "../../lib/editor-props.ts";
import { namesOf, useKeys } from "../../lib/keys.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";
import type { MenuCommands } from "./menu-entries.tsx";

const isMac = /mac/i.test(globalThis.navigator?.platform ?? "");

/** Runs the commands of the menus by keyboard, wherever the focus is. Shift and Alt make no difference. */
export function useShortcuts(menus: MenuCommands[], props: EditorProps): void {
  const store = useEditorStore();
  const intl = useIntl();
  useKeys({
    menuCommand: (event) => {
      if (!(isMac ? event.metaKey : event.ctrlKey)) return false;
      const context = { gui: store.getState().zorbelGui, intl, props, store };
      const entries = menus.flatMap((commands) => commands(context).flat());
      const entry = entries.find(({ shortcut = "", when = true }) => when && namesOf(event).includes(shortcut));
      if (!entry) return false;
      // A key held down would start one save after another.
      if (!event.repeat) entry.run();
    },
  });
}
