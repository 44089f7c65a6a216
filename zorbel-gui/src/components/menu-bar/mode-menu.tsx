/*
 * Lets the user switch the editor between its normal look and a playful one. The choice is kept in
 * the store as a year, which also decides which entry is ticked. Choosing has a second effect
 * outside React: it changes the logo image of the page around the editor.
 */
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { MenuItem } from "#widgets/menus/menu.tsx";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { setTimeTravelMode, type TimeTravelYear } from "../../reducers/time-travel.ts";
import logo2020 from "./logo-2020.svg";
import styles from "./menu-bar.module.css";
import { MenuBarMenu } from "./menu-bar-menu.tsx";

/**
 * The keys are the year values themselves. The numeric key 2020 is stored as the string "2020", so
 * `labels[year]` finds it with the string from the list below.
 */
const labels = defineMessages({
  NOW: { id: "gui.menuBar.normalMode", defaultMessage: "Normal mode", description: "The editor as it is" },
  2020: { id: "gui.menuBar.caturdayMode", defaultMessage: "Caturday mode", description: "Blocks with cat ears" },
});

/** Dresses the editor up, together with the logo of a page around it. */
export function ModeMenu({ logo }: { logo?: string }) {
  const { dispatch } = useEditorStore();
  const currentYear = useEditorState((state) => state.zorbelGui.timeTravel.year);
  const choose = (year: TimeTravelYear) => {
    // The image belongs to the surrounding page and may be absent; then only the store changes.
    // Going back to "NOW" restores the `logo` prop, so a host with such an image should pass its
    // normal address, or the source becomes empty.
    const image = document.querySelector<HTMLImageElement>("#logo_img");
    if (image) image.src = year === "2020" ? logo2020 : (logo ?? "");
    dispatch(setTimeTravelMode(year));
  };
  const title = useIntl().formatMessage({
    id: "gui.menuBar.modeMenu",
    defaultMessage: "Mode",
    description: "Title of the Mode menu",
  });
  return (
    <MenuBarMenu label={title} menu="modeMenu" title={title}>
      {(["NOW", "2020"] as const).map((year) => (
        <MenuItem
          isSelected={year === currentYear}
          key={year}
          startsSection={year === "NOW"}
          onClick={() => choose(year)}
        >
          <span className={classNames(year !== currentYear && styles.inactive)}>✓</span>{" "}
          <FormattedMessage {...labels[year]} />
        </MenuItem>
      ))}
    </MenuBarMenu>
  );
}
