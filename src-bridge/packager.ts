import { call, expose, openWindow, values } from "./common.ts";
import type { ProjectFile } from "./types.ts";

const PREVIEW_ORIGIN = "http://pq-preview.localhost";

/**
 * A real window, which the page can send messages to. Its page is of an origin of its own, so that the project in it
 * reaches neither this page nor what this page keeps.
 */
function openPreview(title: string): Window | null {
  const { outerHeight, outerWidth, screenX, screenY } = window;
  const [width, height] = [Math.min(480, outerWidth), Math.min(360, outerHeight)];
  const left = Math.round(screenX + (outerWidth - width) / 2);
  const top = Math.round(screenY + (outerHeight - height) / 2);
  const address = `${PREVIEW_ORIGIN}/#${encodeURIComponent(title)}`;
  return openWindow(address, "_blank", `popup,width=${width},height=${height},left=${left},top=${top}`);
}

expose("packager", {}, { environment: Object.freeze(values.environment), openPreview });
Object.assign(window, {
  GlobalPackagerImporter: () => call<ProjectFile>("importProject"),
  IsDesktop: true,
});
