import { useCallback, useEffect, useState } from "react";
import { type GalleryContents, loadedGalleries, loadGalleries } from "../../lib/libraries/extensions/galleries.ts";
import { guiLog } from "../../lib/log.ts";

interface Galleries {
  /** Null until they are there. */
  contents: GalleryContents | null;
  /** Not one of them can be reached. */
  hasFailed: boolean;
  reload: () => void;
}

/** The extensions of the online galleries. They are read once, and then kept as long as the page is open. */
export function useGalleries(): Galleries {
  const [state, setState] = useState(() => ({ contents: loadedGalleries(), hasFailed: false }));
  const reload = useCallback(() => {
    setState({ contents: null, hasFailed: false });
    loadGalleries().then(
      (contents) => setState({ contents, hasFailed: false }),
      (error) => {
        guiLog.error(error);
        setState({ contents: null, hasFailed: true });
      },
    );
  }, []);
  useEffect(() => {
    if (!loadedGalleries()) reload();
  }, [reload]);
  return { ...state, reload };
}
