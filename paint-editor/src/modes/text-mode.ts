/*
 * Makes the text modes for vector and bitmap costumes, which differ in one flag. Start sees to
 * colours and font before it makes the tool, and may open a selected text in it. After that,
 * update compares each followed value with the previous one and calls the handler for it.
 */
import { isPointText } from "../items/kinds.ts";
import { deselectEverything, selectedLeafItems } from "../items/selection.ts";
import { clearFillGradient } from "../store/colors.ts";
import type { Mode } from "../store/enums.ts";
import { changeFont, paintFontFamilies } from "../store/fonts.ts";
import { prepareTextColors } from "../tools/prepare-colors.ts";
import { TextTool } from "../tools/text/text-tool.ts";
import { toolMode } from "./tool-mode.ts";

const textMode = (mode: Mode, isBitmap: boolean) =>
  toolMode({
    mode,
    read: ({ font, selectedItems, textEditTarget, viewBounds }) => ({
      font,
      selectedItems,
      textEditTarget,
      viewBounds,
    }),
    start(session) {
      // Must be read before deselectEverything, which would leave nothing to find.
      const selected = selectedLeafItems();
      const [only] = selected;
      deselectEverything(session.clearSelectedItems);
      session.dispatch(clearFillGradient());
      prepareTextColors(session, isBitmap);
      if (!session.state.font) session.dispatch(changeFont(paintFontFamilies.SANS_SERIF));
      const tool = new TextTool(isBitmap, session);
      // A text opens for editing only if it was the sole selected item. With two texts selected,
      // none opens.
      if (selected.length === 1 && isPointText(only!)) tool.openText(only);
      return tool;
    },
    update(tool, { font, selectedItems, textEditTarget, viewBounds }, previous) {
      if (selectedItems !== previous.selectedItems) tool.onSelectionChanged(selectedItems);
      // Only the step from a target to null counts as a cancelled edit, not the change from one
      // target to another.
      if (previous.textEditTarget !== null && textEditTarget === null) tool.onTextEditCancelled();
      if (viewBounds !== previous.viewBounds) tool.onViewBoundsChanged();
      if (font !== previous.font) tool.setFont(font);
    },
  });

export const TextMode = textMode("TEXT", false);
export const BitTextMode = textMode("BIT_TEXT", true);
