/*
 * Draws a small tile and turns pointer and focus events into previews. Entering tells the parent
 * the item's id and starts the turning of the pictures, and leaving undoes both. With a play
 * button the same two parent callbacks are called by that button instead, and the tile itself no
 * longer reacts to hovering.
 */
import { classNames } from "#widgets/class-names.ts";
import { CardButtons } from "./card-buttons.tsx";
import { CardHints, SourceLabel } from "./card-labels.tsx";
import { CardPicture } from "./card-picture.tsx";
import styles from "./library-item.module.css";
import type { CardProps } from "./library-item.tsx";
import { PlayButton } from "./play-button.tsx";
import { useRotatingIcons } from "./use-rotating-icons.ts";

/** A square tile for a costume, backdrop, sprite or sound. */
export function PlainCard(props: CardProps) {
  const { iconMd5, iconRawURL, icons, id, isPlaying = false, name, showPlayButton } = props;
  const { rotatingIcon, startRotatingIcons, stopRotatingIcons } = useRotatingIcons(icons);

  const handleMouseEnter = () => {
    props.onMouseEnter(id);
    startRotatingIcons();
  };
  const handleMouseLeave = () => {
    props.onMouseLeave(id);
    stopRotatingIcons();
  };
  // Spreading undefined adds no handlers, so with a play button the pictures do not turn either.
  // Focus and blur give keyboard users the same preview; both bubble in React, so moving from the
  // tile to its star runs leave and then enter.
  const hover = showPlayButton
    ? undefined
    : {
        onBlur: handleMouseLeave,
        onFocus: handleMouseEnter,
        onMouseEnter: handleMouseEnter,
        onMouseLeave: handleMouseLeave,
      };
  // The turning picture wins, by its own file name or else by its base layer, and iconMd5 is used
  // while none is turning. If all three are missing, CardPicture falls back to iconRawURL.
  const curIconMd5 = rotatingIcon?.md5ext ?? rotatingIcon?.baseLayerMD5 ?? iconMd5;
  return (
    <div
      className={classNames(styles.libraryItem, styles.plain)}
      role="button"
      tabIndex={0}
      onClick={props.onClick}
      {...hover}
    >
      <div className={styles.libraryItemImageContainerWrapper}>
        <CardPicture
          className={classNames(styles.libraryItemImage, !iconMd5 && styles.libraryItemIcon)}
          md5ext={curIconMd5}
          rawURL={iconRawURL}
        />
        <SourceLabel {...props} />
      </div>
      <span className={styles.libraryItemName} dir="auto">
        {name}
      </span>
      <CardHints {...props} />
      {showPlayButton && (
        <PlayButton
          className={styles.playButton}
          isPlaying={isPlaying}
          onPlay={() => props.onMouseEnter(id)}
          onStop={() => props.onMouseLeave(id)}
        />
      )}
      <CardButtons {...props} />
    </div>
  );
}
