import { type ReactNode, useLayoutEffect, useRef } from "react";
import { Box } from "#widgets/layout/box.tsx";

interface Props {
  children: ReactNode;
  className?: string;
  /** Its place among the others, where that is not the order in the page. */
  index?: number;
  onAddSortable: (element: HTMLElement) => void;
  onRemoveSortable: (element: HTMLElement) => void;
}

/** The place of one tile in a sortable list. */
export function SortableSlot({ children, className, index, onAddSortable, onRemoveSortable }: Props) {
  const element = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const slot = element.current!;
    onAddSortable(slot);
    return () => onRemoveSortable(slot);
  }, [onAddSortable, onRemoveSortable]);
  return (
    <Box className={className} componentRef={element} style={{ order: index }}>
      {children}
    </Box>
  );
}
