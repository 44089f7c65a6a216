import { useEffect, useState } from "react";

let count = 0;

/** Makes a font file usable in the page for as long as it is previewed; gives the name that it has there. */
export function useTemporaryFont(file: File): string {
  const [family] = useState(() => `GUITempFont${++count}`);
  useEffect(() => {
    const address = URL.createObjectURL(file);
    const style = document.createElement("style");
    style.className = "gui-temp-font";
    style.textContent = `@font-face { font-family: "${family}"; src: url("${address}"); }`;
    document.head.append(style);
    return () => {
      style.remove();
      URL.revokeObjectURL(address);
    };
  }, [family, file]);
  return family;
}
