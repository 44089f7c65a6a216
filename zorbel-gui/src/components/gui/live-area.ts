import { useLayoutEffect, useState } from "react";
import { classNames } from "#widgets/class-names.ts";
import boxStyles from "#widgets/layout/box.module.css";
import { setActiveRoot } from "../../lib/active-root.ts";
import styles from "./gui.module.css";

/** The element of the editor area. There is one for all arrangements, so that a change of them loses nothing. */
export function useLiveArea(): HTMLElement {
  const [area] = useState(() => {
    const element = document.createElement("div");
    element.className = classNames(styles.editorWrapper, boxStyles.box);
    return element;
  });
  useLayoutEffect(() => {
    setActiveRoot(area);
    return () => setActiveRoot(null);
  }, [area]);
  return area;
}
