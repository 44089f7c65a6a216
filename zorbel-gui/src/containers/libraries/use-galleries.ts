import { useCallback, useEffect, useState } from "react";
import { type GalleryContents, loadedGalleries, loadGalleries } from "../../lib/libraries/extensions/galleries.ts";

interface Galleries {
  /** Null until they are there. */
  contents: GalleryContents | null;
  reload: () => void;
}

/** The extensions of the online galleries. They are read once, and then kept as long as the page is open. */
export function useGalleries(): Galleries {
  const [contents, setContents] = useState(loadedGalleries);
  const reload = useCallback(() => {
    setContents(null);
    void loadGalleries().then(setContents);
  }, []);
  useEffect(() => {
    if (!loadedGalleries()) reload();
  }, [reload]);
  return { contents, reload };
}
