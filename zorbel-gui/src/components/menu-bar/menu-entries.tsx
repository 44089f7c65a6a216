import { FormattedMessage, type MessageDescriptor } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { MenuItem } from "#widgets/menus/menu.tsx";
import styles from "./menu-bar.module.css";

/** One command of a menu. */
export interface MenuEntry {
  label: MessageDescriptor;
  /** What the label's placeholders stand for. */
  values?: Record<string, string>;
  /** False leaves the entry out. */
  when?: boolean;
  /** Looks as if it did nothing; a click runs it all the same. */
  isDimmed?: boolean;
  run: () => void;
}

/** Groups of commands with lines between them. A group without entries is left out. */
export function MenuEntries({ groups }: { groups: MenuEntry[][] }) {
  return groups
    .map((entries) => entries.filter(({ when = true }) => when))
    .filter((entries) => entries.length > 0)
    .flatMap((entries, group) =>
      entries.map(({ label, values, isDimmed, run }, index) => (
        <MenuItem
          className={classNames(styles.entry, isDimmed && styles.disabled)}
          key={label.id}
          startsSection={group > 0 && index === 0}
          onClick={run}
        >
          <FormattedMessage {...label} values={values} />
        </MenuItem>
      )),
    );
}
