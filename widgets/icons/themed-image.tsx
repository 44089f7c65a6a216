import type { ComponentPropsWithRef } from "react";
import { useAppearance } from "../appearance.ts";
import type { ImageSource } from "./icon.ts";

interface Props extends Omit<ComponentPropsWithRef<"img">, "src"> {
  src?: ImageSource;
}

/** An image that may depend on the accent. */
export function ThemedImage({ src, alt = "", ...attributes }: Props) {
  const { accent } = useAppearance();
  return <img {...attributes} alt={alt} src={typeof src === "function" ? src(accent) : src} />;
}
