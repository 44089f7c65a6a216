import { useEffect, useState } from "react";
import { type Load, loadedPart, loadOnce } from "./load-once.ts";

/** Milliseconds in which nothing is shown of the loading: nearly every part is there sooner, and nothing flickers. */
const PATIENCE = 250;

export interface Loaded<Part> {
  part: Part | undefined;
  hasFailed: boolean;
  /** It takes so long that the user should see something of it. */
  isSlow: boolean;
  retry: () => void;
}

/** Loads a part when it is first shown; afterwards it is there from the first render on. */
export function useLoaded<Part>(load: Load<Part>): Loaded<Part> {
  const [state, setState] = useState<"loading" | "slow" | "there" | "failed">("loading");
  const part = loadedPart(load);
  const isLoading = part === undefined && state !== "failed";

  useEffect(() => {
    if (!isLoading) return;
    let isShown = true;
    const timer = setTimeout(() => setState("slow"), PATIENCE);
    loadOnce(load)
      .then(() => isShown && setState("there"))
      .catch((error) => {
        console.error("A part of the editor could not be loaded:", error);
        if (isShown) setState("failed");
      })
      .finally(() => clearTimeout(timer));
    return () => {
      isShown = false;
      clearTimeout(timer);
    };
  }, [load, isLoading]);

  return { part, hasFailed: state === "failed", isSlow: state === "slow", retry: () => setState("loading") };
}
