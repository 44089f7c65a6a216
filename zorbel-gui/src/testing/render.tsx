import type { ReactNode } from "react";
import { Provider } from "react-redux";
import { render as renderWidget } from "#widgets/testing/render.tsx";
import { createTestStore } from "./store.ts";

export { click, type } from "#widgets/testing/render.tsx";

// Nothing is laid out here, so nothing lies at a point.
document.elementsFromPoint = () => [];

/** Draws a component into the test's page, with the editor's store and English texts. */
export const render = (element: ReactNode, store = createTestStore()) =>
  renderWidget(element, (shown) => <Provider store={store}>{shown}</Provider>);
