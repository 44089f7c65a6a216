import type { ComponentPropsWithRef } from "react";
import { useEditorState } from "../../../lib/store-hooks.ts";
import type { ImageSource } from "../icons/icon.ts";

interface Props extends Omit<ComponentPropsWithRef<"img">, "src"> {
  src?: ImageSource;
}

/** An image whose source may depend on the theme; it is drawn again whenever the theme changes. */
export function ThemedImage({ src, alt = "", ...attributes }: Props) {
  useEditorState((state) => state.zorbelGui.theme.theme);
  return <img {...attributes} alt={alt} src={typeof src === "function" ? src() : src} />;
}
