/*
 * Wraps a tile in a box and reports the box's element to the sortable list when it mounts and
 * unmounts. A changed callback also takes it out and adds it again, so both should keep their
 * identity.
 */
import { type ReactNode, useLayoutEffect, useRef } from "react";
import { Box } from "#widgets/layout/box.tsx";

interface Props {
  children: ReactNode;
  className?: string;
  onAddSortable: (element: HTMLElement) => void;
  onRemoveSortable: (element: HTMLElement) => void;
}

/** The place of one tile in a sortable list. */
export function SortableSlot({ children, className, onAddSortable, onRemoveSortable }: Props) {
  const element = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const slot = element.current!;
    onAddSortable(slot);
    return () => onRemoveSortable(slot);
  }, [onAddSortable, onRemoveSortable]);
  return (
    <Box className={className} componentRef={element}>
      {children}
    </Box>
  );
}
