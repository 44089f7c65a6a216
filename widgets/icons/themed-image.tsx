import type { ComponentPropsWithRef } from "react";
import { useAppearance } from "../appearance.ts";
import { type ImageSource, NEUTRAL } from "./icon.ts";

interface Props extends Omit<ComponentPropsWithRef<"img">, "src"> {
  /** Grey in place of the accent, for what is not chosen. */
  muted?: boolean;
  src?: ImageSource;
}

/** An image that may depend on the accent. */
export function ThemedImage({ muted, src, alt = "", ...attributes }: Props) {
  const { accent } = useAppearance();
  return <img {...attributes} alt={alt} src={typeof src === "function" ? src(muted ? NEUTRAL : accent) : src} />;
}
