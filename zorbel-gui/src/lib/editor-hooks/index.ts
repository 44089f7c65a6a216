import { assetHooks } from "./assets.ts";
import { codeHooks } from "./code.ts";
import { layoutHooks } from "./layout.ts";
import { menuHooks } from "./menus.ts";
import { stageHooks } from "./stage.ts";

/** Where add-ons take part in the editor, by screen area. */
export const editorHooks = {
  layout: layoutHooks,
  code: codeHooks,
  stage: stageHooks,
  assets: assetHooks,
  menus: menuHooks,
};
