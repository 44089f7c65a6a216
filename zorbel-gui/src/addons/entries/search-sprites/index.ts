import { element } from "#runtime/util/element.ts";
import { buttonLabels } from "#widgets/buttons/labels.ts";
import { assetHooks } from "../../../lib/editor-hooks/assets.ts";
import { formatText } from "../../../lib/format-text.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import style from "./search-bar.css?inline";

/** How many tiles come back in a frame: hundreds at once would hold up who types. */
const AT_ONCE = 24;

async function userscript({ addon: { tab }, msg }: AddonPublicAPI) {
  const { runtime } = tab.traps.vm;
  const field = element("input", "za-search-sprites-box");
  Object.assign(field, { type: "text", autocomplete: "off", spellcheck: false });
  const resetButton = element("button", "za-search-sprites-reset", "×");
  resetButton.type = "button";
  const container = element("div", "za-search-sprites-container", field, resetButton);
  container.dataset.zaId = "addon-search-sprites-container";
  tab.displayNoneWhileDisabled(container, { display: "flex" });

  /** Keys of the rows that do not match; null until they are looked for. Sprites that come later are shown. */
  let hidden: Set<string> | null = null;
  /** Keys of the rows on show; null for all. */
  let shown: Set<string> | null = null;
  /** How many more may be drawn in this frame. */
  let room = 0;
  let nextFrame = 0;

  const draw = () => {
    nextFrame = 0;
    room = AT_ONCE;
    assetHooks.listItems.changed();
    // The list scrolls to the selected sprite, and with it the field out of view.
    requestAnimationFrame(() => container.parentElement?.scrollTo({ top: 0 }));
  };
  const search = () => {
    hidden = null;
    draw();
  };
  const reset = () => {
    if (field.value === "") return;
    field.value = "";
    search();
  };
  field.addEventListener("input", search);
  resetButton.addEventListener("click", () => {
    reset();
    field.focus();
  });

  tab.whileEnabled(() => {
    const stop = assetHooks.listItems.add("search-sprites", (rows, { kind }) => {
      if (kind !== "sprite") return rows;
      const query = field.value.toLowerCase();
      hidden ??= new Set(rows.filter(({ name }) => !name.toLowerCase().includes(query)).map(({ key }) => key));
      const matching = rows.filter(({ key }) => !hidden!.has(key));
      const now = matching.filter(({ key }) => !shown || shown.has(key) || room-- > 0);
      if (now.length < matching.length && !nextFrame) nextFrame = requestAnimationFrame(draw);
      shown = now.length < rows.length ? new Set(now.map(({ key }) => key)) : null;
      return now;
    });
    runtime.on("PROJECT_LOADED", reset);
    return () => {
      runtime.off("PROJECT_LOADED", reset);
      field.value = "";
      hidden = null;
      shown = null;
      stop();
    };
  });

  for (;;) {
    const sprites = await tab.waitForElement('div[class^="sprite-selector_items-wrapper_"]', {
      markAsSeen: true,
      reduxCondition: ({ zorbelGui }) => !zorbelGui.mode.isPlayerOnly,
    });
    field.placeholder = msg("placeholder");
    field.ariaLabel = field.placeholder;
    resetButton.ariaLabel = formatText(buttonLabels.clear);
    reset();
    sprites.before(container);
  }
}

export const resources: AddonResources = { "userscript.js": userscript, "search-bar.css": style };
