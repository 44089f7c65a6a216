import { act, type ReactNode } from "react";
import { createRoot, type Root } from "react-dom/client";
import { IntlProvider } from "react-intl";

(globalThis as { IS_REACT_ACT_ENVIRONMENT?: boolean }).IS_REACT_ACT_ENVIRONMENT = true;

/** Draws a component into the test's page, with English texts. `wrap` puts around it what else it needs. */
export function render(element: ReactNode, wrap = (shown: ReactNode) => shown) {
  const container = document.body.appendChild(document.createElement("div"));
  const root: Root = createRoot(container);
  const draw = (shown: ReactNode) =>
    act(() =>
      root.render(
        wrap(
          <IntlProvider locale="en" onError={() => {}}>
            {shown}
          </IntlProvider>,
        ),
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
