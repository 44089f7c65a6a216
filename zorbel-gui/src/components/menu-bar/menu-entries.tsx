import { FormattedMessage, type IntlShape, type MessageDescriptor, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { MenuItem } from "#widgets/menus/menu.tsx";
import type { EditorProps } from "../../lib/editor-props.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import type { AppStore, RootState } from "../../reducers/store.ts";
import { FileMessage } from "./file-message.tsx";
import styles from "./menu-bar.module.css";

/** What commands are made from, and work on. */
export interface MenuContext {
  gui: RootState["zorbelGui"];
  intl: IntlShape;
  props: EditorProps;
  store: AppStore;
}

/** One command of a menu. */
export interface MenuEntry {
  label: MessageDescriptor;
  /** The name that stands in the label. */
  file?: string;
  /** The letter, in lower case, that runs the entry together with Ctrl, on a Mac with Cmd. */
  shortcut?: string;
  /** False leaves the entry out. */
  when?: boolean;
  /** Looks as if it did nothing; a click runs it all the same. */
  isDimmed?: boolean;
  run: () => void;
}

/** The commands of a menu as they are at the moment, in groups. */
export type MenuCommands = (context: MenuContext) => MenuEntry[][];

/** Groups of commands with lines between them. A group without entries is left out. */
export function MenuEntries({ commands, props }: { commands: MenuCommands; props: EditorProps }) {
  const store = useEditorStore();
  const intl = useIntl();
  const gui = useEditorState((state) => state.zorbelGui);
  return commands({ gui, intl, props, store })
    .map((entries) => entries.filter(({ when = true }) => when))
    .filter((entries) => entries.length > 0)
    .flatMap((entries, group) =>
      entries.map(({ label, file, isDimmed, run }, index) => (
        <MenuItem
          className={classNames(styles.entry, isDimmed && styles.disabled)}
          // Not its label: switches change that while they have the focus.
          key={`${group}.${index}`}
          startsSection={group > 0 && index === 0}
          onClick={run}
        >
          {file === undefined ? <FormattedMessage {...label} /> : <FileMessage {...label} file={file} />}
        </MenuItem>
      )),
    );
}
