import { useEffect, useState } from "react";
import { type Load, loadedPart, loadOnce } from "./load-once.ts";

/** Milliseconds in which nothing is shown of the loading: nearly every part is there sooner, and nothing flickers. */
const PATIENCE = 250;

interface Progress {
  /** Why it could not be loaded. */
  error?: unknown;
  /** It takes so long that the user should see something of it. */
  isSlow?: boolean;
}

interface Loaded<Part> extends Progress {
  part: Part | undefined;
  retry: () => void;
}

/** Loads a part when it is first shown; afterwards it is there from the first render on. */
export function useLoaded<Part>(load: Load<Part>): Loaded<Part> {
  const [progress, setProgress] = useState<Progress>({});
  const part = loadedPart(load);
  const isLoading = part === undefined && !progress.error;

  useEffect(() => {
    if (!isLoading) return;
    let isShown = true;
    const timer = setTimeout(() => setProgress({ isSlow: true }), PATIENCE);
    loadOnce(load).then(
      () => isShown && setProgress({}),
      (error) => {
        console.error("A part of the editor could not be loaded:", error);
        if (isShown) setProgress({ error });
      },
    );
    return () => {
      isShown = false;
      clearTimeout(timer);
    };
  }, [load, isLoading]);

  return { ...progress, part, retry: () => setProgress({}) };
}
