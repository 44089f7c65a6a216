import { createRoot } from "react-dom/client";
import GUI from "#gui/index.ts";
import { setDownloadWatcher } from "#gui/lib/download-blob.ts";
import { injectCustomisations } from "./desktop/customisations.ts";
import { GUIWithProps } from "./gui-with-props.tsx";
import { host } from "./host.ts";
import { prompt } from "./prompt/prompt.ts";

// The page's own prompt blocks the whole window; callers know that this one gives a promise.
window.prompt = prompt as unknown as typeof window.prompt;
setDownloadWatcher(() => host.nextDownload());

const root = document.getElementById("app")!;
GUI.setAppElement(root);
createRoot(root).render(<GUIWithProps />);
injectCustomisations();
