import { createRoot } from "react-dom/client";
import { lookAsChosenFromStart } from "#gui/addons/from-start.ts";
import GUI from "#gui/index.ts";
import { blockEditorLoader, setFirstBlockShape } from "#gui/lib/block-editor/loader.ts";
import { setCollaborationServer } from "#gui/lib/collaboration-server.ts";
import { setCredentialStore } from "#gui/lib/credential-store.ts";
import { setDownloadWatcher } from "#gui/lib/download-blob.ts";
import { loadFonts } from "#gui/lib/fonts/pq-zorbel-render-fonts.ts";
import { setPortProbe } from "#gui/lib/local-programs.ts";
import { injectCustomisations } from "./desktop/customisations.ts";
import { GUIWithProps } from "./gui-with-props.tsx";
import { host } from "./host.ts";
import { prompt } from "./prompt/prompt.ts";

setFirstBlockShape(async () => {
  const { chosenBlockShape } = await import("#gui/addons/entries/custom-block-shape/chosen-shape.ts");
  return chosenBlockShape();
});
// By the time the code area and the first project ask for them, they are there. The code area also reports what goes
// wrong.
blockEditorLoader.load().catch(() => {});
void loadFonts();

// The page's own prompt blocks the whole window; callers know that this one gives a promise.
window.prompt = prompt as unknown as typeof window.prompt;
setDownloadWatcher(host.nextDownload);
setCredentialStore(host);
setPortProbe(host.isListening);
setCollaborationServer(host.collaborationServer);

lookAsChosenFromStart();
const root = document.getElementById("app")!;
GUI.setAppElement(root);
createRoot(root).render(<GUIWithProps />);
injectCustomisations();
