import { useEffect, useState } from "react";
import { guiLog } from "../log.ts";
import type { CatalogueLoader } from "./catalogues.ts";

/** The list, or null until it is there. One that cannot be loaded is empty, and the next user tries again. */
export function useCatalogue<Entry>(load: CatalogueLoader<Entry>): readonly Entry[] | null {
  const [data, setData] = useState(load);
  useEffect(() => {
    if (!(data instanceof Promise)) return;
    let isShown = true;
    data
      .catch((error) => {
        guiLog.error("A library could not be loaded:", error);
        return [];
      })
      .then((list) => isShown && setData(list));
    return () => {
      isShown = false;
    };
  }, [data]);
  return data instanceof Promise ? null : data;
}
