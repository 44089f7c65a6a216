import { Component, type ComponentType, useEffect } from "react";
import { isInFront } from "../../lib/drag/client-point.ts";
import { indexAtPoint, inReadingOrder, moveListItem } from "../../lib/drag/sorting.ts";
import { useAssetDrag } from "../../lib/drag/use-asset-drag.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import type { AssetDragState } from "../../reducers/asset-drag.ts";

/** What a sortable list gets to draw its tiles in the order that a drop would give. */
export interface SortableListProps {
  containerRef: (element: HTMLElement | null) => void;
  draggingIndex: number | null;
  draggingType: string | null;
  mouseOverIndex: number | null;
  /** Positions of the items, in the order shown. */
  ordering: number[];
  onAddSortable: (element: HTMLElement) => void;
  onRemoveSortable: (element: HTMLElement) => void;
}

export type Drop = AssetDragState & { newIndex: number };

export interface SortableProps {
  items: readonly unknown[];
  /** Any drag that ends over the list. */
  onDrop: (drop: Drop) => void;
}
interface Connection {
  dragInfo: AssetDragState;
  isRtl: boolean;
}

/** Lets the tiles of a list be put in another order, and reports what is dropped on it. */
export function SortableHOC<Props extends SortableListProps>(List: ComponentType<Props>) {
  type Own = Omit<Props, keyof SortableListProps> & SortableProps;

  // Scripts of the page reach it and wrap its methods.
  class SortableList extends Component<Own & Connection> {
    ref: HTMLElement | null = null;
    sortableRefs: HTMLElement[] = [];
    /** Measured when a drag begins. */
    containerBox: DOMRect | null = null;
    boxes: DOMRect[] | null = null;

    constructor(props: Own & Connection) {
      super(props);
      this.setRef = this.setRef.bind(this);
      this.handleAddSortable = this.handleAddSortable.bind(this);
      this.handleRemoveSortable = this.handleRemoveSortable.bind(this);
    }

    setRef(element: HTMLElement | null): void {
      this.ref = element;
    }

    handleAddSortable(element: HTMLElement): void {
      this.sortableRefs.push(element);
    }

    handleRemoveSortable(element: HTMLElement): void {
      this.sortableRefs = this.sortableRefs.filter((other) => other !== element);
    }

    /** Where in the list the dragged thing would land; null when nowhere. */
    getMouseOverIndex({ currentOffset }: AssetDragState = this.props.dragInfo): number | null {
      if (!currentOffset || !this.containerBox || !this.boxes) return null;
      const index = indexAtPoint(currentOffset, this.containerBox, this.boxes, this.props.isRtl);
      return index !== null && isInFront(this.ref!, currentOffset) ? index : null;
    }

    getOrdering(items: readonly unknown[], draggingIndex?: number | null, newIndex?: number | null): number[] {
      const order = items.map((_, index) => index);
      return typeof draggingIndex === "number" && typeof newIndex === "number"
        ? moveListItem(order, draggingIndex, newIndex)
        : order;
    }

    private readonly measure = (): void => {
      if (!this.ref) throw new Error("The containerRef must be assigned to the sortable area");
      this.boxes = inReadingOrder(
        this.sortableRefs.map((element) => element.getBoundingClientRect()),
        this.props.isRtl,
      );
      this.containerBox = this.ref.getBoundingClientRect();
    };

    /** Under a pointer that rests: long lists are scrolled on the way, and others in a room add and delete. */
    private readonly handleMoved = (): void => {
      if (!this.boxes) return;
      this.measure();
      this.forceUpdate();
    };

    private readonly handleDragStart = (): void => {
      this.measure();
      window.addEventListener("scroll", this.handleMoved, true);
    };

    private readonly stopMeasuring = (): void => window.removeEventListener("scroll", this.handleMoved, true);

    private readonly handleDragEnd = (drag: AssetDragState): void => {
      this.stopMeasuring();
      const newIndex = this.getMouseOverIndex(drag);
      if (newIndex !== null) this.props.onDrop({ ...drag, newIndex });
    };

    override render() {
      const { dragInfo, ...props } = this.props;
      const { place = null, dragType = null } = dragInfo;
      const mouseOverIndex = this.getMouseOverIndex();
      return (
        <>
          <DragWatch
            count={props.items.length}
            onEnd={this.handleDragEnd}
            onResize={this.handleMoved}
            onStart={this.handleDragStart}
            onUnmount={this.stopMeasuring}
          />
          <List
            {...(props as unknown as Props)}
            containerRef={this.setRef}
            draggingIndex={place}
            draggingType={dragType}
            mouseOverIndex={mouseOverIndex}
            ordering={this.getOrdering(props.items, place, mouseOverIndex)}
            onAddSortable={this.handleAddSortable}
            onRemoveSortable={this.handleRemoveSortable}
          />
        </>
      );
    }
  }

  return function ConnectedSortableList(props: Own) {
    const dragInfo = useEditorState((state) => state.zorbelGui.assetDrag);
    const isRtl = useEditorState((state) => state.locales.isRtl);
    return <SortableList {...props} dragInfo={dragInfo} isRtl={isRtl} />;
  };
}

type WatchProps = Parameters<typeof useAssetDrag>[0] & {
  /** How many tiles there are. */
  count: number;
  /** There are more or fewer during a drag. */
  onResize: () => void;
  onUnmount: () => void;
};

/** A part of its own: the list itself leaves what follows mounting and updates to scripts. */
function DragWatch({ count, onResize, onUnmount, ...handlers }: WatchProps) {
  const { getState } = useEditorStore();
  useAssetDrag(handlers);
  useEffect(() => onUnmount, [onUnmount]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another count calls for it
  useEffect(() => {
    if (getState().zorbelGui.assetDrag.dragging) onResize();
  }, [count]);
  return null;
}
