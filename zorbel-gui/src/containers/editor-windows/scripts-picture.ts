import type { Kit } from "#block-kit/kit.ts";
import type { Size } from "#widgets/geometry.ts";
import type { WorkspaceView } from "../../reducers/workspace-metrics.ts";
import type { CodeWorkspace } from "../code/workspace.ts";

/** The drawings of scripts and of the comments at them, to be put into a picture of the code area. */
export interface ScriptsPicture {
  scripts: Element[];
  comments: Element[];
}

/** Draws the scripts that a view shows, in a workspace that nobody sees. */
export function drawScripts(kit: Kit, xml: string, view: WorkspaceView, size: Size): ScriptsPicture {
  const element = document.createElement("div");
  element.style.cssText = `position: fixed; visibility: hidden; width: ${size.width}px; height: ${size.height}px;`;
  document.body.append(element);
  const main = kit.getCodeWorkspace();
  const workspace = kit.inject(element, {
    media: main?.options.pathToMedia,
    rtl: main?.RTL,
    colours: { ...kit.Colours },
    comments: true,
    readOnly: true,
    scrollbars: false,
    toolbox: null,
    zoom: { startScale: view.scale },
  }) as CodeWorkspace;
  try {
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.scriptsToDom(xml), workspace);
    const [top, bottom] = [-view.scrollY / view.scale, (size.height - view.scrollY) / view.scale];
    const scripts = workspace.getTopBlocks(false).flatMap((script) => {
      if (script.getRelativeToSurfaceXY().y > bottom) return [];
      const drawing = (script as InstanceType<Kit["BlockSvg"]>).copyDrawing();
      return script.getBoundingRectangle().bottom < top ? [] : [drawing];
    });
    const comments = [...workspace.getBubbleCanvas().children].map((comment) => comment.cloneNode(true) as Element);
    return { scripts, comments };
  } finally {
    workspace.dispose();
    element.remove();
  }
}
