/*
 * Draws the star and the tick box of a card and reports clicks on them with the item's id. Both
 * lie inside an element that has a click handler of its own, so their handlers stop the event
 * before it gets there. What they show comes from the props alone and changes when the parent
 * passes new ones.
 */
import checkSvg from "lucide-static/icons/check.svg?raw";
import starSvg from "lucide-static/icons/star.svg?raw";
import type { MouseEvent } from "react";
import { defineMessages, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { colouredIcon, filled, whiteIcon } from "#widgets/icons/index.ts";
import styles from "./library-item.module.css";
import type { CardProps } from "./library-item.tsx";

const messages = defineMessages({
  favorite: { id: "pq.favorite", defaultMessage: "Favorite", description: "Puts an item first in its library" },
  unfavorite: { id: "pq.unfavorite", defaultMessage: "Unfavorite", description: "Takes that back" },
  select: { id: "pq.libraryItem.select", defaultMessage: "Select", description: "Marks an item of a library" },
  unselect: { id: "pq.libraryItem.unselect", defaultMessage: "Cancel selection", description: "Takes the mark away" },
});

/**
 * Shared by the open and the filled star, so both change together.
 */
const STAR = "#f5a300";
/** Its white inside makes it stand out from any picture. */
const starIcon = colouredIcon(starSvg.replace('fill="none"', 'fill="rgba(255, 255, 255, 0.8)"'), STAR);
const filledStarIcon = colouredIcon(filled(starSvg), STAR);
/**
 * The replacement depends on the exact attribute text in the icon file; without a match the tick
 * would simply stay thin. The icon is drawn on a grid of 24 units, so at 14 pixels a stroke of 2
 * comes out at about 1.2 pixels and one of 4 at about 2.3.
 */
const checkIcon = whiteIcon(checkSvg.replace('stroke-width="2"', 'stroke-width="4"'));

/** The star and the tick box in the corners of a card. */
export function CardButtons(props: CardProps) {
  const { favorite, hideFavorite, id, isSelectable, isSelected } = props;
  const intl = useIntl();
  // The label names what the next click will do, while aria-pressed tells the present state.
  const favoriteLabel = intl.formatMessage(favorite ? messages.unfavorite : messages.favorite);
  const selectLabel = intl.formatMessage(isSelected ? messages.unselect : messages.select);

  const handleFavorite = (event: MouseEvent) => {
    // Without this the click would go on to the card and choose the item as well.
    event.stopPropagation();
    props.onFavorite(id);
  };
  const handleSelectionToggle = (event: MouseEvent) => {
    event.preventDefault();
    event.stopPropagation();
    props.onSelectionToggle(id);
  };
  // Both flags are optional, and React leaves out aria-pressed when it is undefined. Boolean turns
  // a missing flag into false, so the buttons are still announced as toggles. An unselected tick
  // box stays in place as an empty button, ready to be clicked.
  return (
    <>
      {!hideFavorite && (
        <button
          aria-label={favoriteLabel}
          aria-pressed={Boolean(favorite)}
          className={classNames(styles.favoriteContainer, favorite && styles.favorite)}
          title={favoriteLabel}
          type="button"
          onClick={handleFavorite}
        >
          <img alt="" draggable={false} height={32} src={favorite ? filledStarIcon : starIcon} width={32} />
        </button>
      )}
      {isSelectable && (
        <button
          aria-label={selectLabel}
          aria-pressed={Boolean(isSelected)}
          className={classNames(styles.selection, isSelected && styles.selected)}
          title={selectLabel}
          type="button"
          onClick={handleSelectionToggle}
        >
          {isSelected && <img alt="" draggable={false} height={14} src={checkIcon} width={14} />}
        </button>
      )}
    </>
  );
}
