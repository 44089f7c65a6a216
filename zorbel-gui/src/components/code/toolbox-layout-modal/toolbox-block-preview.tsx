import { memo } from "react";
import type { NamedBlockPicture } from "./block-pictures.ts";
import styles from "./toolbox-layout-modal.module.css";

/** Size of a block in a list, beside its size in the palette's own units. */
const SCALE = 0.85;

/** Shows a block, smaller where there is not enough room. There are hundreds, so only a new picture is drawn. */
export const ToolboxBlockPreview = memo(function ToolboxBlockPreview({ picture }: { picture?: NamedBlockPicture }) {
  return (
    <span className={styles.blockPreview}>
      {picture && (
        <svg
          aria-label={picture.name}
          height={picture.height * SCALE}
          ref={(svg) => svg?.replaceChildren(picture.drawing.cloneNode(true))}
          role="img"
          viewBox={`0 0 ${picture.width} ${picture.height}`}
          width={picture.width * SCALE}
        />
      )}
    </span>
  );
});
