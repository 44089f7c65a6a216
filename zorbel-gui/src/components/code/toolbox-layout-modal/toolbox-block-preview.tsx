import type { BlockPicture } from "../../../lib/block-editor/block-picture.ts";
import styles from "./toolbox-layout-modal.module.css";

/** Size of a block in a list, beside its size in the palette's own units. */
const SCALE = 0.85;

/** Shows a block, smaller where there is not enough room. */
export function ToolboxBlockPreview({ picture }: { picture?: BlockPicture }) {
  return (
    <span className={styles.blockPreview}>
      {picture && (
        <svg
          aria-hidden="true"
          height={picture.height * SCALE}
          ref={(svg) => svg?.replaceChildren(picture.drawing.cloneNode(true))}
          viewBox={`0 0 ${picture.width} ${picture.height}`}
          width={picture.width * SCALE}
        />
      )}
    </span>
  );
}
