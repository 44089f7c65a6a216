import { act, type ReactNode } from "react";
import { createRoot, type Root } from "react-dom/client";
import { IntlProvider } from "react-intl";
import { Provider } from "react-redux";
import { createTestStore } from "./store.ts";

(globalThis as { IS_REACT_ACT_ENVIRONMENT?: boolean }).IS_REACT_ACT_ENVIRONMENT = true;

/** Draws a component into the test's page, with the editor's store and English texts. */
export function render(element: ReactNode, store = createTestStore()) {
  const container = document.body.appendChild(document.createElement("div"));
  const root: Root = createRoot(container);
  const draw = (shown: ReactNode) =>
    act(() =>
      root.render(
        <Provider store={store}>
          <IntlProvider locale="en" onError={() => {}}>
            {shown}
          </IntlProvider>
        </Provider>,
      ),
    );
  draw(element);
  return {
    draw,
    unmount() {
      act(() => root.unmount());
      container.remove();
    },
  };
}

/** Types into a field as a script does: through the element's own setter, then the event. */
export function type(field: HTMLInputElement, text: string): void {
  const setter = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")!.set!;
  act(() => {
    setter.call(field, text);
    field.dispatchEvent(new Event("input", { bubbles: true }));
  });
}

export const click = (element: Element) =>
  act(() => {
    element.dispatchEvent(new MouseEvent("click", { bubbles: true }));
  });
