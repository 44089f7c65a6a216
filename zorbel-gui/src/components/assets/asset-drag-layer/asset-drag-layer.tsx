import { useEditorState } from "../../../lib/store-hooks.ts";
import styles from "./drag-layer.module.css";

/** The picture that follows the pointer while a sprite, costume or sound is dragged. */
export function AssetDragLayer() {
  const { currentOffset, dragging, img } = useEditorState((state) => state.zorbelGui.assetDrag);
  if (!dragging || !currentOffset || !img) return null;
  return (
    <div className={styles.dragLayer}>
      <div style={{ position: "absolute", transform: `translate(${currentOffset.x}px, ${currentOffset.y}px)` }}>
        <div className={styles.imageWrapper}>
          <img alt="" className={styles.image} draggable={false} src={img} />
        </div>
      </div>
    </div>
  );
}
