import { useEffect, useState } from "react";
import { guiLog } from "../../../lib/log.ts";

type Images = Record<string, string>;

/** Pictures of tutorial steps by id, and for languages that have pictures of their own a loader for these. */
const defaultImages: Images = {};
const imageLoaders: Record<string, () => Promise<Images>> = {};

let translated: { locale: string; images: Images } = { locale: "", images: {} };

/** Finds the picture of a step. Until the pictures of the language are there it gives the default ones. */
export function useCardImages(locale: string): (id?: string) => string | undefined {
  const [, drawAgain] = useState({});
  useEffect(() => {
    if (locale === "en" || !imageLoaders[locale]) return;
    imageLoaders[locale]().then(
      (images) => {
        translated = { locale, images };
        drawAgain({});
      },
      (error) => guiLog.error("Could not load the pictures of the tutorials", error),
    );
  }, [locale]);
  return (id = "") => (translated.locale === locale && translated.images[id]) || defaultImages[id];
}
