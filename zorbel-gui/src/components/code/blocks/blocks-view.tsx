/*
 * Renders an empty element for the block editor to fill, plus the strip at which a drag of the
 * palette's edge begins.
 */
import type { CSSProperties, PointerEventHandler } from "react";
import { classNames } from "#widgets/class-names.ts";
import styles from "./blocks.module.css";

interface Props {
  /**
   * React calls this with the element once it is in the page and with null when it goes, so the
   * owner must handle both.
   */
  containerRef: (element: HTMLElement | null) => void;
  dragOver: boolean;
  editorBackgroundActive: boolean;
  editorBackgroundStyle?: CSSProperties;
  onFlyoutResizeMouseDown: PointerEventHandler;
}

/** Room for the block workspace, with the palette's edge that can be dragged. */
export function BlocksView(props: Props) {
  return (
    <div
      className={classNames(
        styles.blocks,
        props.dragOver && styles.dragOver,
        props.editorBackgroundActive && styles.customBackground,
      )}
      ref={props.containerRef}
      style={props.editorBackgroundStyle}
    >
      <div className={styles.flyoutResizeHandle} onPointerDown={props.onFlyoutResizeMouseDown} />
    </div>
  );
}
