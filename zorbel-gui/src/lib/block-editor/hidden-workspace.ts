import type { WorkspaceSvg } from "blockly/core";
import type { Kit } from "#block-kit/kit.ts";
import type { Size } from "#widgets/geometry.ts";

/** Gives what `draw` takes from a workspace that nobody sees. It looks like the code area, and is gone afterwards. */
export function inHiddenWorkspace<Result>(
  kit: Kit,
  { width, height }: Size,
  options: Parameters<Kit["inject"]>[1],
  draw: (workspace: WorkspaceSvg) => Result,
): Result {
  const element = document.createElement("div");
  element.style.cssText = `position: fixed; top: 0; left: 0; visibility: hidden; width: ${width}px; height: ${height}px;`;
  const main = kit.getCodeWorkspace();
  if (main) element.style.color = getComputedStyle(main.getInjectionDiv()).color;
  document.body.append(element);
  const workspace = kit.inject(element, {
    media: main?.options.pathToMedia,
    rtl: main?.RTL,
    colours: { ...kit.Colours },
    readOnly: true,
    scrollbars: false,
    toolbox: null,
    ...options,
  });
  try {
    return draw(workspace);
  } finally {
    workspace.dispose();
    element.remove();
  }
}
