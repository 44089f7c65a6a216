import { type ComponentType, useCallback, useRef } from "react";
import type { Point } from "#widgets/geometry.ts";
import { isInFront } from "../../lib/drag/client-point.ts";
import type { DragType } from "../../lib/drag/drag-constants.ts";
import { useAssetDrag } from "../../lib/drag/use-asset-drag.ts";
import { useEditorState } from "../../lib/store-hooks.ts";
import type { AssetDragState } from "../../reducers/asset-drag.ts";

export interface DropAreaProps {
  containerRef: (element: HTMLElement | null) => void;
  /** Something that this area takes is over it. */
  dragOver: boolean;
}

interface OwnProps {
  componentRef?: (element: HTMLElement | null) => void;
  onDrop: (drag: AssetDragState) => void;
}

/** Lets a component take dragged assets of the given types, if need be also at places outside of it. */
export const DropAreaHOC =
  (types: readonly DragType[], isOtherPlace: (point: Point) => boolean = () => false) =>
  <Props extends DropAreaProps>(Inner: ComponentType<Props>) =>
    function DropArea({ componentRef, onDrop, ...props }: Omit<Props, keyof DropAreaProps> & OwnProps) {
      const element = useRef<HTMLElement>(null);
      // Measured when a drag begins. A quick one ends before anything is drawn anew.
      const box = useRef<DOMRect | null>(null);

      const isOver = ({ dragging, dragType, currentOffset }: AssetDragState) => {
        const area = box.current;
        return (
          dragging &&
          area !== null &&
          currentOffset !== null &&
          types.includes(dragType as DragType) &&
          // Areas may share an edge, which belongs to none of them.
          ((currentOffset.x > area.left &&
            currentOffset.x < area.right &&
            currentOffset.y > area.top &&
            currentOffset.y < area.bottom &&
            isInFront(element.current!, currentOffset)) ||
            isOtherPlace(currentOffset))
        );
      };
      const dragOver = useEditorState((state) => isOver(state.zorbelGui.assetDrag));

      useAssetDrag({
        onStart: () => {
          box.current = element.current?.getBoundingClientRect() ?? null;
        },
        onEnd: (drag) => {
          if (isOver(drag)) onDrop(drag);
        },
      });
      const containerRef = useCallback(
        (container: HTMLElement | null) => {
          element.current = container;
          componentRef?.(container);
        },
        [componentRef],
      );
      return <Inner {...(props as unknown as Props)} containerRef={containerRef} dragOver={dragOver} />;
    };
