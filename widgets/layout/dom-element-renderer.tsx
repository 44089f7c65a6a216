/*
 * Hosts a ready-made DOM element inside React: one layout effect attaches and removes it, another
 * copies the remaining props onto it after every render.
 */
import { type CSSProperties, useLayoutEffect, useRef } from "react";

interface Props extends Record<string, unknown> {
  domElement: HTMLElement;
  style?: CSSProperties;
}

/** Places an element that was made outside the components, such as the stage's canvas. */
export function DOMElementRenderer({ domElement, style, children: _children, ...properties }: Props) {
  const container = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    container.current?.append(domElement);
    return () => domElement.remove();
  }, [domElement]);

  useLayoutEffect(() => {
    // `children` is taken out beforehand, since elements have it as a getter only and assigning it
    // would throw.
    Object.assign(domElement, properties);
    // Replaces the whole inline style of the element.
    if (style) domElement.style.cssText = styleText(style);
  });

  return <div ref={container} />;
}

const UNITLESS = new Set(["opacity", "z-index", "flex-grow", "flex-shrink", "order"]);

function styleText(style: CSSProperties): string {
  return Object.entries(style)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([name, value]) => {
      const property = name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
      // `{ marginTop: 8, opacity: 0.5 }` becomes `margin-top:8px;opacity:0.5`.
      return `${property}:${typeof value === "number" && !UNITLESS.has(property) ? `${value}px` : value}`;
    })
    .join(";");
}
