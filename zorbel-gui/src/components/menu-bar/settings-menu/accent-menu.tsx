/*
 * Offers the accent colours in a submenu of the settings. The current theme comes from the store,
 * and a click builds a theme with the new accent and passes it to `useChangeTheme`. The submenu's
 * own icon shows the accent in use, drawn by the same component as the icons of the choices.
 */
import { defineMessages, FormattedMessage } from "react-intl";
import { MenuItem } from "#widgets/menus/menu.tsx";
import { useEditorState } from "../../../lib/store-hooks.ts";
import {
  ACCENT_BLUE,
  ACCENT_KELVRIX,
  ACCENT_MAP,
  ACCENT_PURPLE,
  ACCENT_RAINBOW,
  ACCENT_RED,
  type Accent,
} from "../../../lib/themes/theme.ts";
import { CheckMark } from "./check-mark.tsx";
import rainbow from "./rainbow.svg";
import styles from "./settings-menu.module.css";
import { SubmenuItem } from "./submenu-item.tsx";
import { useChangeTheme } from "./use-change-theme.ts";

/**
 * Keyed by the accent values, so an item finds its name with `names[accent]`.
 */
const names = defineMessages({
  [ACCENT_KELVRIX]: { id: "pq.accent.kelvrix", defaultMessage: "{BRAND}", description: "Accent colour" },
  [ACCENT_RED]: { id: "pq.accent.red", defaultMessage: "Red", description: "Accent colour" },
  [ACCENT_PURPLE]: { id: "pq.accent.purple", defaultMessage: "Purple", description: "Accent colour" },
  [ACCENT_BLUE]: { id: "pq.accent.blue", defaultMessage: "Blue", description: "Accent colour" },
  [ACCENT_RAINBOW]: { id: "pq.accent.rainbow", defaultMessage: "Rainbow", description: "Accent colour" },
});

/**
 * Sets the order in the menu. A new accent needs an entry here and one in `names`, and
 * `AccentIcon` must be able to draw it, from `ACCENT_MAP` or as a special case.
 */
const accents: Accent[] = [ACCENT_KELVRIX, ACCENT_RED, ACCENT_PURPLE, ACCENT_BLUE, ACCENT_RAINBOW];

export function AccentMenu() {
  // The whole theme is read rather than just its accent, since the new theme is made from it with
  // `set`.
  const theme = useEditorState((state) => state.zorbelGui.theme.theme);
  const onChangeTheme = useChangeTheme();
  return (
    <SubmenuItem
      icon={<AccentIcon accent={theme.accent} />}
      label={<FormattedMessage defaultMessage="Accent" description="Submenu" id="pq.menuBar.accent" />}
      menu="accentMenu"
    >
      {accents.map((accent) => (
        <AccentMenuItem
          accent={accent}
          isSelected={accent === theme.accent}
          key={accent}
          onClick={() => onChangeTheme(theme.set("accent", accent))}
        />
      ))}
    </SubmenuItem>
  );
}

function AccentMenuItem(props: { accent: Accent; isSelected: boolean; onClick: () => void }) {
  const { accent, isSelected, onClick } = props;
  return (
    <MenuItem isSelected={isSelected} onClick={onClick}>
      <div className={styles.option}>
        <CheckMark isSelected={isSelected} />
        <AccentIcon accent={accent} />
        <FormattedMessage {...names[accent]} />
      </div>
    </MenuItem>
  );
}

function AccentIcon({ accent }: { accent: Accent }) {
  // The rainbow is a picture of its own, so it returns before colours are looked up in
  // `ACCENT_MAP`.
  if (accent === ACCENT_RAINBOW) {
    return <img alt="" className={styles.accentIconOuter} draggable={false} src={rainbow} />;
  }
  // The two colours of the interface are renamed to the style properties they fill. Where an
  // accent has no image, the style gets undefined, React leaves it out and the plain colour shows.
  const { "looks-secondary": backgroundColor, "menu-bar-background-image": backgroundImage } =
    ACCENT_MAP[accent].guiColors;
  return <div className={styles.accentIconOuter} style={{ backgroundColor, backgroundImage }} />;
}
