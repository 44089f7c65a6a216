import { useRef, useState } from "react";
import { defineMessages, FormattedMessage } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { isPointText } from "../../items/kinds.ts";
import { selectedLeafItems } from "../../items/selection.ts";
import { useSession } from "../../session/session.ts";
import { changeFont, isSameFamily, paintFontFamilies, toCssFamily } from "../../store/fonts.ts";
import { usePaint } from "../../store/use-paint.ts";
import { Dropdown } from "../widgets/dropdown.tsx";
import { InputGroup } from "../widgets/input-group.tsx";
import { PaintButton } from "../widgets/paint-button.tsx";
import styles from "./font-dropdown.module.css";

const messages = defineMessages({
  more: { id: "pq.paint.fonts.more", defaultMessage: "Add more fonts...", description: "Opens the list of fonts" },
});

/** Families whose name says nothing to the user. */
const fontNames: Record<string, string> = {
  [paintFontFamilies.MOPED_LIKE]: "Mopeds",
  [paintFontFamilies.CHINESE]: "中文",
  [paintFontFamilies.JAPANESE]: "日本語",
  [paintFontFamilies.KOREAN]: "한국어",
};

function FontName({ family }: { family: string }) {
  const customFonts = usePaint((paint) => paint.customFonts);
  const isBuiltIn = Object.values<string>(paintFontFamilies).includes(family);
  const custom = isBuiltIn ? undefined : customFonts.find((font) => isSameFamily(font.family, family));
  const name = fontNames[family] ?? custom?.name ?? family.replace(/["']/g, "");
  return <span style={{ fontFamily: toCssFamily(family) }}>{name}</span>;
}

/** The press that closes the menu does nothing else, neither to the drawing nor to a button. */
function swallowPress(event: Event): void {
  // Tab leads on from the menu.
  if (event.type !== "pointerdown") return;
  const swallow = (part: Event) => {
    part.preventDefault();
    part.stopPropagation();
  };
  swallow(event);
  const press = new AbortController();
  const options = { capture: true, once: true, passive: false, signal: press.signal };
  for (const type of ["touchstart", "click"]) window.addEventListener(type, swallow, options);
  // Not every press ends in a click, and the next one is for what it meets.
  for (const type of ["pointerdown", "keydown"]) window.addEventListener(type, () => press.abort(), options);
}

/** The font of texts. The selected ones show each font that the pointer is on. */
export function FontDropdown() {
  const session = useSession();
  const rtl = usePaint((paint) => paint.layout.rtl);
  const font = usePaint((paint) => paint.font);
  const customFonts = usePaint((paint) => paint.customFonts);
  const [isOpen, setOpen] = useState(false);
  /** As it was when the menu opened. */
  const saved = useRef<{ font: string; texts: { item: paper.PointText; family: string }[] }>({ font, texts: [] });
  const { onManageFonts } = session.host();

  /** Without a family, each text gets its own back. */
  const setFamilies = (family?: string) => {
    const others = saved.current.texts.filter((text) => text.item.fontFamily !== (family ?? text.family));
    for (const text of others) text.item.fontFamily = family ?? text.family;
    // The box around them follows.
    if (others.length > 0) session.setSelectedItems();
  };
  const preview = (family: string) => {
    if (!isOpen) return;
    session.dispatch(changeFont(family));
    // The tool hears only of a font that is not shown yet, and undo may have given the texts others.
    setFamilies(family);
  };
  const handleToggle = () => {
    if (isOpen) return handleCancel();
    const texts = selectedLeafItems().filter(isPointText);
    saved.current = { font, texts: texts.map((item) => ({ item, family: item.fontFamily as string })) };
    setOpen(true);
    // A key can choose another tool, or undo something, while the menu is open.
    session.endPreview = handleCancel;
  };
  const close = () => {
    setOpen(false);
    session.endPreview = null;
  };
  const handleCancel = () => {
    close();
    // The tool gives this one to all selected texts, which may have had different ones.
    session.dispatch(changeFont(saved.current.font));
    setFamilies();
  };
  const handleChoose = (family: string) => {
    preview(family);
    close();
    if (saved.current.texts.some((text) => text.family !== family)) session.onUpdateImage();
  };

  const families = [...Object.values<string>(paintFontFamilies), ...customFonts.map(({ family }) => family)];
  const menu = (
    <InputGroup className={styles.modContextMenu} rtl={rtl}>
      {families.map((family, i) => (
        <PaintButton
          className={styles.modMenuItem}
          key={i}
          onClick={() => handleChoose(family)}
          onMouseOver={() => preview(family)}
        >
          <FontName family={family} />
        </PaintButton>
      ))}
      {onManageFonts && (
        <PaintButton
          className={styles.modMenuItem}
          onClick={() => {
            handleCancel();
            onManageFonts();
          }}
        >
          <FormattedMessage {...messages.more} />
        </PaintButton>
      )}
    </InputGroup>
  );
  return (
    <Dropdown
      fadeTime={60}
      className={classNames(styles.modUnselect, styles.fontDropdown)}
      isOpen={isOpen}
      onOuterAction={(event) => {
        swallowPress(event);
        handleCancel();
      }}
      onToggle={handleToggle}
      popoverContent={menu}
    >
      <span className={styles.displayedFontName}>
        <FontName family={font} />
      </span>
    </Dropdown>
  );
}
