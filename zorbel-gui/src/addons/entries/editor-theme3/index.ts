/*
 * Recolours blocks, their menus and the category column from the settings of the add-on. Wrappers
 * around the kit's methods adjust what is drawn later and ask for the text mode on each call, so
 * that a changed setting holds from the next drawing on. The part under `whileEnabled` writes a
 * custom block set into the shared `BLOCKS_MAP` and then dispatches it as the theme, at the start
 * and after changes. Its clean-up takes the inline properties away and returns to the detected
 * blocks.
 */
import type { Field } from "blockly/core";
import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import { detectTheme } from "../../../lib/themes/detect.ts";
import { BLOCKS_CUSTOM, BLOCKS_MAP } from "../../../lib/themes/theme.ts";
import { setTheme } from "../../../reducers/theme.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { legibleOn, removeAlpha } from "../../shared/color-utils.ts";
import { blockColours, bodyOf, coloursOf, hasDarkText, hoveredItem, settingOf, textMode } from "./colours.ts";
import { extensionIcons } from "./icons.ts";
import blackText from "./styles/black-text.css?inline";
import colorOnBlack from "./styles/color-on-black.css?inline";
import colorOnWhite from "./styles/color-on-white.css?inline";
import base from "./styles/theme3.css?inline";

const HOVERED = "--editorTheme3-hoveredItem";
/** Of all texts on blocks and in their menus. */
const TEXT = "--blocks-text";

async function userscript({ addon: { settings, tab } }: AddonPublicAPI): Promise<void> {
  const kit = await tab.traps.getBlockly();
  const { BlockSvg, Category, DropDownDiv, FieldDropdown, FieldLabel, WidgetDiv } = kit;
  const setting = (id: string): string => settings.get(id);
  // A function and not a value, because the wrappers below outlive a change of the settings.
  const mode = () => textMode(setting("text"));
  /** The user's colour for a category, by its id in the column. */
  const colourOf = (id: string): string | undefined => {
    // A category without a colour key gives undefined, and callers then leave the original colour.
    const kind = kit.colourKeyOf(id);
    return kind && setting(settingOf[kind as keyof typeof settingOf]);
  };

  /** Where the colour that all texts have does not serve. Those of menus are like the one beside them. */
  const paint = (field: Field, ground: string) => {
    // With a body colour in the mode, the block's tertiary colour is the wanted ink; without one
    // it is what can be read on the body. The ground of the field itself has the last word.
    const { body, text } = mode();
    const block = field.getSourceBlock() as BlockSvg;
    const wanted = body ? block.colourTertiary_ : legibleOn(removeAlpha(bodyOf(block).getColour()), text);
    const ink = legibleOn(ground, wanted);
    // The shared text colour serves here already, so no inline style is written over it.
    if (ink === text) return;
    field.getSvgRoot()?.querySelector("text")?.style.setProperty("fill", ink);
    if (field instanceof FieldDropdown) field.arrow_?.style.setProperty("stroke", ink);
  };
  tab.wrap(FieldLabel.prototype, "applyColour", function (next) {
    // The original goes first, since the ink set by `paint` would otherwise be open to being
    // overwritten by it.
    next();
    paint(this, (this.getSourceBlock() as BlockSvg).colour_);
  });
  tab.wrap(FieldDropdown.prototype, "applyColour", function (next) {
    next();
    const { colourQuaternary_, colourSecondary_ } = this.getSourceBlock() as BlockSvg;
    // The body colour of the mode wins. Without it, a field that fills its whole block lies on the
    // secondary colour and others on the quaternary one.
    paint(this, mode().body ?? (this.isFullBlockField() ? colourSecondary_ : colourQuaternary_));
  });
  tab.wrap(BlockSvg.prototype, "slotColour", function (next) {
    const { category_ } = bodyOf(this) as BlockSvg;
    // Without a body colour, a category or a colour for that category, the original slot colour
    // stays.
    const colour = mode().body && category_ && colourOf(kit.toolboxIdOf(category_));
    return colour ? coloursOf(mode()).quaternary(colour) : next();
  });
  tab.wrap(Category.prototype, "createDom", function (next) {
    next();
    const colour = colourOf(this.id);
    // The bubble exists once the original has run, and may be missing even then.
    if (!this.bubble_ || !colour) return;
    const { categoryIconBackground, categoryIconBorder } = coloursOf(mode());
    this.bubble_.style.backgroundColor = categoryIconBackground(colour);
    this.bubble_.style.borderColor = categoryIconBorder(colour);
  });

  tab.wrap(BlockSvg.prototype, "showContextMenu_", function (next, event) {
    // Set anew at each opening, as the widget div is shared and the colour depends on the block.
    WidgetDiv.DIV?.style.setProperty(HOVERED, hoveredItem(this, mode()));
    next(event);
  });
  tab.wrap(FieldDropdown.prototype, "showEditor_", function (next, event) {
    // The editor is opened first, so that the background set below replaces the one it may have
    // given the div.
    next(event);
    const block = this.getSourceBlock() as BlockSvg;
    const ground = removeAlpha(bodyOf(block).getColour());
    DropDownDiv.DIV_!.style.backgroundColor = ground;
    const { style } = DropDownDiv.getContentDiv();
    style.setProperty(TEXT, legibleOn(ground, mode().text));
    // The drop-down is shared by all fields, so a colour left from an earlier mode has to be
    // removed and not just skipped.
    if (mode().body) style.setProperty(HOVERED, hoveredItem(block, mode()));
    else style.removeProperty(HOVERED);
  });

  const show = (blocks: string) => {
    // Read at each call, so that the blocks are replaced in the theme as it stands now.
    const { theme } = tab.redux.state.zorbelGui.theme;
    tab.redux.dispatch(setTheme(theme.set("blocks", blocks)));
  };
  const apply = () => {
    const colors = blockColours(setting);
    const rules = coloursOf(mode());
    // With white text the icons take the chosen colour as it is; otherwise they take the tertiary
    // colour derived from it.
    const iconColour = (id: string) => (setting("text") === "white" ? setting(id) : rules.tertiary(setting(id)));
    BLOCKS_MAP.custom = {
      // Its pictures are dark.
      blocksMediaFolder: `blocks-media/${hasDarkText(mode()) ? "high-contrast" : "default"}`,
      colors,
      extensions: extensionIcons({
        text: colors.text,
        extensions: iconColour(settingOf.pen),
        addons: iconColour(settingOf.addons),
      }),
      customExtensionColors: rules,
      useForStage: false,
    };
    // Comes last, because the theme names the entry of `BLOCKS_MAP` that has just been filled.
    show(BLOCKS_CUSTOM);
  };
  tab.whileEnabled((signal) => {
    // It is told of being switched off as well.
    settings.addEventListener("change", () => tab.isDisabled || apply(), { signal });
    apply();
    return () => {
      WidgetDiv.DIV?.style.removeProperty(HOVERED);
      // Both names are removed here, whereas the widget div was given the hover colour alone.
      for (const name of [HOVERED, TEXT]) DropDownDiv.getContentDiv().style.removeProperty(name);
      show(detectTheme().blocks);
    };
  });
}

export const resources: AddonResources = {
  "theme3.js": userscript,
  "theme3.css": base,
  "black_text.css": blackText,
  "color_on_white.css": colorOnWhite,
  "color_on_black.css": colorOnBlack,
};
