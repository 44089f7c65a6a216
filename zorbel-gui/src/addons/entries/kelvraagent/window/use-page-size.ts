import { useEffect, useState } from "react";
import type { Size } from "#widgets/geometry.ts";

const pageSize = (): Size => ({ width: innerWidth, height: innerHeight });

/** The size of the editor's page. It stays the same record until it changes. */
export function usePageSize(): Size {
  const [size, setSize] = useState(pageSize);
  useEffect(() => {
    const follow = () => {
      const next = pageSize();
      setSize((last) => (last.width === next.width && last.height === next.height ? last : next));
    };
    follow();
    window.addEventListener("resize", follow);
    return () => window.removeEventListener("resize", follow);
  }, []);
  return size;
}
