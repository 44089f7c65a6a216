import type { ComponentType } from "react";
import { LoadNotice } from "./load-notice.tsx";
import type { Load } from "./load-once.ts";
import { useLoaded } from "./use-loaded.ts";

interface OwnProps<Props> {
  load: Load<ComponentType<Props>>;
}

/**
 * A tab, window or other area whose module is fetched when it first shows; it gets all other properties. Until then the
 * area is empty.
 */
export function LoadedArea<Props extends object>({ load, ...others }: OwnProps<Props> & NoInfer<Props>) {
  const { part, error, isSlow, retry } = useLoaded(load);
  if (part) {
    const Area = part as ComponentType<object>;
    return <Area {...others} />;
  }
  return error || isSlow ? <LoadNotice hasFailed={Boolean(error)} onRetry={retry} /> : null;
}
