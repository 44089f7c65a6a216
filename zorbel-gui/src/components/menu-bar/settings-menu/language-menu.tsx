/*
 * Lists the offered languages in a submenu and ticks the current one. Choosing an entry dispatches
 * the locale and then closes the settings menu. The list is scrolled so that the current language
 * is in view, whether the submenu opens through the store or the pointer merely enters the item.
 */
import languagesSvg from "lucide-static/icons/languages.svg?raw";
import { useEffect, useRef } from "react";
import { FormattedMessage } from "react-intl";
import { whiteIcon } from "#widgets/icons/index.ts";
import { MenuItem } from "#widgets/menus/menu.tsx";
import { supportedLocales } from "../../../lib/locales/locale-names.ts";
import { offeredLocales } from "../../../lib/locales/messages.ts";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { selectLocale } from "../../../reducers/locales.ts";
import { closeSettingsMenu, languageMenuOpen } from "../../../reducers/menus.ts";
import { CheckMark } from "./check-mark.tsx";
import styles from "./settings-menu.module.css";
import { SubmenuItem } from "./submenu-item.tsx";

const languageIcon = whiteIcon(languagesSvg);

export function LanguageMenu() {
  const { dispatch } = useEditorStore();
  const currentLocale = useEditorState((state) => state.locales.locale);
  const isOpen = useEditorState(languageMenuOpen);
  const list = useRef<HTMLUListElement>(null);

  const showCurrentLocale = () => {
    // Relies on the list having one child for each offered locale, in the same order. A locale
    // that is not offered gives -1, hence no entry and no scrolling.
    const index = offeredLocales.indexOf(currentLocale);
    const entry = list.current?.children[index] as HTMLElement | undefined;
    // Centres the entry: at offset 400 with height 40 in a list 200 high, scrollTop becomes 400 +
    // (40 - 200) / 2 = 320, which puts the entry's middle at 100.
    if (entry) list.current!.scrollTop = entry.offsetTop + (entry.offsetHeight - list.current!.clientHeight) / 2;
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls when the list opens, not when the user scrolls it
  useEffect(() => {
    // Runs after the commit, when the list is in the document and can be measured.
    if (isOpen) showCurrentLocale();
  }, [isOpen]);

  const choose = (locale: string) => {
    dispatch(selectLocale(locale));
    dispatch(closeSettingsMenu());
  };
  return (
    <SubmenuItem
      icon={<img alt="" draggable={false} height={24} src={languageIcon} width={24} />}
      label={<FormattedMessage defaultMessage="Language" description="Submenu" id="gui.menuBar.language" />}
      listRef={list}
      menu="languageMenu"
      submenuClassName={styles.languageSubmenu}
      onMouseEnter={() => {
        // Hovering does not change `isOpen`, so the effect above would not run. Once the submenu
        // is open, the user's own scrolling is left alone.
        if (!isOpen) showCurrentLocale();
      }}
    >
      {offeredLocales.map((locale) => (
        <MenuItem
          className={styles.languageMenuItem}
          isSelected={locale === currentLocale}
          key={locale}
          onClick={() => choose(locale)}
        >
          <CheckMark isSelected={locale === currentLocale} />
          {supportedLocales[locale]!.name}
        </MenuItem>
      ))}
    </SubmenuItem>
  );
}
