import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import { element } from "#runtime/util/element.ts";
import { keepTyping } from "../../../containers/code/keep-typing.ts";
import { blockEditorLoader } from "../../../lib/block-editor/loader.ts";
import type { AddonPublicAPI, AddonResources, AddonSettings } from "../../api.ts";
import { slideSpeeds } from "../../shared/slide-speeds.ts";
import { withWorkspace } from "../../shared/with-workspace.ts";
import style from "./style.css?inline";

/** The step of the buttons at a zoom speed of 100 per cent is 1.2. */
const STEP = 0.2;
/** Scales that were reached in steps miss the wanted one by less. */
const ROUNDING = 0.0001;

/** Zooms around the corner where reading starts, so that the first script stays where it is. */
function zoomTo(workspace: CodeWorkspace, scale: number): void {
  const { absoluteLeft, viewWidth } = workspace.getMetrics();
  // Before it is shown for the first time it has no room in which anything could keep its place.
  if (viewWidth <= 0) {
    workspace.scale = scale;
    return;
  }
  const steps = Math.log(scale / workspace.scale) / Math.log(workspace.options.zoomOptions.scaleSpeed);
  // Zooming closes what the user is typing, who may have begun before the add-on was there.
  const { edited } = blockEditorLoader.get().FieldTextInput;
  const goOnTyping = keepTyping(() => edited?.showEditor());
  workspace.zoom(workspace.RTL ? viewWidth : absoluteLeft, 0, steps);
  goOnTyping();
}

function applyZoom(workspace: CodeWorkspace, settings: AddonSettings): void {
  const { zoomOptions } = workspace.options;
  const { startScale: formerStart } = zoomOptions;
  zoomOptions.maxScale = settings.get("maxZoom") / 100;
  zoomOptions.minScale = settings.get("minZoom") / 100;
  zoomOptions.startScale = settings.get("startZoom") / 100;
  zoomOptions.scaleSpeed = 1 + (settings.get("zoomSpeed") / 100) * STEP;
  // Who has not zoomed yet sees the new start.
  const isAtStart = Math.abs(workspace.scale - formerStart) < ROUNDING;
  const wanted = isAtStart ? zoomOptions.startScale : workspace.scale;
  const scale = Math.min(Math.max(wanted, zoomOptions.minScale), zoomOptions.maxScale);
  if (scale !== workspace.scale) zoomTo(workspace, scale);
}

/** Shows the buttons only while the pointer is in their corner. */
function hideButtons(workspace: CodeWorkspace, settings: AddonSettings): () => void {
  const { svgGroup_: buttons } = workspace.zoomControls_;
  const area = element("div", "za-custom-zoom-area");
  const place = workspace.getInjectionDiv();
  place.append(area);
  const controller = new AbortController();
  const { signal } = controller;
  let corner: DOMRect | undefined;
  const show = (isShown: boolean) => {
    buttons.style.setProperty("--za-custom-zoom-speed", `${slideSpeeds[settings.get("speed")]}s`);
    buttons.classList.toggle("za-custom-zoom-hidden", !isShown);
  };
  const follow = ({ clientX: x, clientY: y }: PointerEvent) => {
    corner ??= area.getBoundingClientRect();
    const isInside = x > corner.left && x < corner.right && y > corner.top && y < corner.bottom;
    if (isInside === buttons.classList.contains("za-custom-zoom-hidden")) show(isInside);
  };
  const forget = () => {
    corner = undefined;
  };
  place.addEventListener("pointermove", follow, { signal });
  // Before a press of a finger nothing moves, and after it the buttons stay.
  place.addEventListener("pointerdown", follow, { capture: true, signal });
  place.addEventListener("pointerenter", forget, { signal });
  place.addEventListener("pointerleave", ({ pointerType }) => pointerType === "mouse" && show(false), { signal });
  window.addEventListener("resize", forget, { signal });
  show(false);
  return () => {
    controller.abort();
    area.remove();
    show(true);
  };
}

function userscript({ addon: { settings, tab } }: AddonPublicAPI): void {
  withWorkspace(tab, (workspace) => {
    let showButtons: (() => void) | undefined;
    const apply = () => {
      applyZoom(workspace, settings);
      showButtons?.();
      showButtons = settings.get("autohide") ? hideButtons(workspace, settings) : undefined;
    };
    settings.addEventListener("change", apply);
    apply();
    return () => {
      settings.removeEventListener("change", apply);
      showButtons?.();
    };
  });
}

export const resources: AddonResources = { "userscript.js": userscript, "style.css": style };
