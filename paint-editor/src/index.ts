// Before everything else, so that the sheets come in their order.
import "./styles/index.ts";

export { PaintEditor as default } from "./components/paint-editor.tsx";
export { ZorbelPaintReducer } from "./store/reducer.ts";
