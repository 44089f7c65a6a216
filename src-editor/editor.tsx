import { createRoot } from "react-dom/client";
import GUI from "#gui/index.ts";
import { injectCustomisations } from "./desktop/customisations.ts";
import { GUIWithProps } from "./gui-with-props.tsx";
import { prompt } from "./prompt/prompt.ts";

// The page's own prompt blocks the whole window; callers know that this one gives a promise.
window.prompt = prompt as unknown as typeof window.prompt;

const root = document.getElementById("app")!;
GUI.setAppElement(root);
createRoot(root).render(<GUIWithProps />);
injectCustomisations();
