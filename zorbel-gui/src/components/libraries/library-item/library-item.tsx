import { type MouseEvent, memo, type ReactNode } from "react";
import { defineMessages, useIntl } from "react-intl";
import type { Credit } from "../../../lib/libraries/extensions/index.ts";
import { FeaturedCard } from "./featured-card.tsx";
import { PlainCard } from "./plain-card.tsx";

const messages = defineMessages({
  confirmIncompatible: {
    id: "pq.confirmIncompatibleExtension",
    defaultMessage:
      "This extension is incompatible with Zorbel. Projects made with it cannot be uploaded to the Zorbel website. Are you sure you want to enable it?",
    description: "Question before such an extension is added",
  },
});

/** A picture of an item that has several. */
export interface LibraryIcon {
  md5ext?: string;
  baseLayerMD5?: string;
}

/** What a card shows. */
export interface LibraryItemProps {
  /** Place in the list that is on show; every callback carries it. */
  id: number;
  name: ReactNode;
  description?: ReactNode;
  /** A wide card instead of a tile. */
  featured?: boolean;
  /** File name of an asset, which wins over the address of a picture. */
  iconMd5?: string;
  iconRawURL?: string;
  /** Shown in turn while the pointer is over the card. */
  icons?: readonly LibraryIcon[];
  /** A second, small picture. */
  insetIconURL?: string;
  extensionId?: string;
  disabled?: boolean;
  hidden?: boolean;
  /** The card is a link and chooses nothing. */
  href?: string;
  incompatibleWithZorbel?: boolean;
  bluetoothRequired?: boolean;
  internetConnectionRequired?: boolean;
  collaborator?: string;
  credits?: readonly Credit[];
  docsURI?: string | null;
  samples?: readonly { href: string; text: string }[] | null;
  /** What a click does. */
  actionLabel?: ReactNode;
  badges?: readonly { key: string; label: ReactNode }[];
  sourceLabel?: ReactNode;
  sourceTone?: string;
  favorite?: boolean;
  hideFavorite?: boolean;
  isSelectable?: boolean;
  isSelected?: boolean;
  isPlaying?: boolean;
  /** For sounds: only this button starts a preview, not the pointer over the card. */
  showPlayButton?: boolean;
  onSelect: (id: number) => void;
  onFavorite: (id: number) => void;
  onMouseEnter: (id: number) => void;
  onMouseLeave: (id: number) => void;
  onSelectionToggle: (id: number) => void;
}

export interface CardProps extends LibraryItemProps {
  onClick: (event: MouseEvent) => void;
}

/** One thing that a library offers. Hundreds of them are in the page at once, so only those that change are drawn. */
export const LibraryItem = memo(function LibraryItem(props: LibraryItemProps) {
  const { disabled, favorite, href, id, incompatibleWithZorbel, onSelect } = props;
  const intl = useIntl();
  if (props.hidden) return null;

  const handleClick = (event: MouseEvent) => {
    if ((event.target as Element).closest("a")) return;
    event.preventDefault();
    const mayBeUsed =
      favorite ||
      !incompatibleWithZorbel ||
      event.shiftKey ||
      confirm(intl.formatMessage(messages.confirmIncompatible));
    if (!mayBeUsed || disabled) return;
    if (href) window.open(href, "_blank", "noopener,noreferrer");
    else onSelect(id);
  };
  return props.featured ? (
    <FeaturedCard {...props} onClick={handleClick} />
  ) : (
    <PlainCard {...props} onClick={handleClick} />
  );
});
