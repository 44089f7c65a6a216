import { useEffect, useRef } from "react";

const openFields = new Set<() => void>();

/** Has all fields tell what is being typed into them, as if they were left. Whoever types goes on undisturbed. */
export function submitOpenFields(): void {
  for (const submit of [...openFields]) submit();
}

/** `submit` tells what has been typed since it was last called, if anything has. */
export function useOpenField(submit: () => void): void {
  const latest = useRef(submit);
  latest.current = submit;
  useEffect(() => {
    const submitLatest = () => latest.current();
    openFields.add(submitLatest);
    return () => void openFields.delete(submitLatest);
  }, []);
}
