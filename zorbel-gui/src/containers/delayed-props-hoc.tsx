import { type ComponentType, useEffect, useState } from "react";

/** Gives a component further properties some milliseconds after it has appeared; they win over its own. */
export function DelayedPropsHOC<Props extends object>(
  Inner: ComponentType<Props>,
  delay: number,
  extraProps: Partial<Props>,
): ComponentType<Props> {
  return function DelayedProps(props) {
    const [isOver, setIsOver] = useState(false);
    useEffect(() => {
      const timer = setTimeout(() => setIsOver(true), delay);
      return () => clearTimeout(timer);
    }, []);
    return <Inner {...props} {...(isOver && extraProps)} />;
  };
}
