/*
 * Lays out the wide card of the library from a single props object. The parts for labels, hints,
 * buttons and requirements each get the whole object by spreading and pick what they need, so a
 * new prop reaches them without changes here. Blocks without content are left out rather than
 * drawn empty. The click handler comes from the parent component, which also decides whether a
 * disabled card may be used.
 */
import bluetoothSvg from "lucide-static/icons/bluetooth.svg?raw";
import internetSvg from "lucide-static/icons/wifi.svg?raw";
import { Fragment } from "react";
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { greyIcon } from "#widgets/icons/index.ts";
import { CardButtons } from "./card-buttons.tsx";
import { CardHints, SourceLabel } from "./card-labels.tsx";
import { CardPicture } from "./card-picture.tsx";
import styles from "./library-item.module.css";
import type { CardProps } from "./library-item.tsx";

/**
 * Both icons are made once at module load, since many cards can show them.
 */
const bluetoothIcon = greyIcon(bluetoothSvg);
const internetIcon = greyIcon(internetSvg);

/**
 * The keys are also the names that the icon helper in Requirements accepts, so a new kind of
 * requirement starts with an entry here.
 */
const messages = defineMessages({
  bluetooth: { id: "pq.libraryItem.bluetooth", defaultMessage: "Bluetooth", description: "What an extension needs" },
  internet: {
    id: "pq.libraryItem.internet",
    defaultMessage: "Internet connection",
    description: "What an extension needs",
  },
});

/**
 * Spread into every link of the card. A new tab keeps the editor and its project open, and
 * noreferrer also implies noopener, so the opened page gets neither the referrer nor a handle on
 * this window. The card's click handler ignores clicks inside a link, which is why following one
 * does not choose the item.
 */
const link = { rel: "noreferrer", target: "_blank" };

/** A wide card with a picture, a description and whatever is to be known before the item is used. */
export function FeaturedCard(props: CardProps) {
  const { credits, description, disabled, docsURI, extensionId, iconMd5, iconRawURL, insetIconURL, name } = props;
  // Only the first sample gets a link, even if there are three. The fallback covers both null and
  // undefined, which could not be destructured; an empty list gives undefined too, and the link is
  // left out.
  const [sample] = props.samples ?? [];
  // A disabled card keeps its click handler, so aria-disabled and the style only tell of the
  // state, and the handler itself has to refuse. A value of false becomes undefined to drop the
  // attribute. Credits may be plain strings or names with a link and have no id of their own,
  // hence the index as key; the comma goes before each one but the first, so three names read "A,
  // B, C".
  return (
    <div
      aria-disabled={disabled || undefined}
      className={classNames(
        styles.libraryItem,
        styles.featuredItem,
        disabled && styles.disabled,
        typeof extensionId === "string" && styles.libraryItemExtension,
      )}
      role="button"
      tabIndex={0}
      onClick={props.onClick}
    >
      <div className={styles.featuredImageContainer}>
        <SourceLabel {...props} />
        {disabled && (
          <div className={styles.comingSoonText}>
            <FormattedMessage
              defaultMessage="Coming Soon"
              description="Over the picture of an extension that cannot be used yet"
              id="gui.extensionLibrary.comingSoon"
            />
          </div>
        )}
        <CardPicture className={styles.featuredImage} md5ext={iconMd5} rawURL={iconRawURL} />
      </div>
      {insetIconURL && (
        <div className={styles.libraryItemInsetImageContainer}>
          <img alt="" className={styles.libraryItemInsetImage} draggable={false} src={insetIconURL} />
        </div>
      )}
      <div className={styles.featuredText}>
        <span className={styles.libraryItemName} dir="auto">
          {name}
        </span>
        <span className={styles.featuredDescription} dir="auto">
          {description}
        </span>
        <CardHints {...props} />
      </div>
      {(docsURI || sample) && (
        <div className={styles.row}>
          {docsURI && (
            <a {...link} href={docsURI}>
              <FormattedMessage
                defaultMessage="Documentation"
                description="Link on the card of an extension"
                id="pq.documentation"
              />
            </a>
          )}
          {sample && (
            <a {...link} href={sample.href}>
              <FormattedMessage
                defaultMessage="Sample project"
                description="Link on the card of an extension"
                id="pq.sample"
              />
            </a>
          )}
        </div>
      )}
      {credits && credits.length > 0 && (
        <div className={styles.credits}>
          <FormattedMessage
            defaultMessage="Created by:"
            description="Before the names of those who made an extension"
            id="pq.createdBy"
          />{" "}
          {credits.map((credit, index) => (
            <Fragment key={index}>
              {index > 0 && ", "}
              {typeof credit === "string" ? (
                credit
              ) : (
                <a {...link} href={credit.link}>
                  {credit.name}
                </a>
              )}
            </Fragment>
          ))}
        </div>
      )}
      <Requirements {...props} />
      <CardButtons {...props} />
    </div>
  );
}

/**
 * The strip at the foot of the card with what the item needs and who took part in it.
 */
function Requirements({ bluetoothRequired, collaborator, internetConnectionRequired }: CardProps) {
  // The hook has to stay above the early return, because React expects the same hooks in the same
  // order on every render.
  const intl = useIntl();
  // Avoids an empty strip. A missing value, false and an empty collaborator name all count as
  // nothing to show.
  if (!bluetoothRequired && !internetConnectionRequired && !collaborator) return null;
  // One text serves as both alt and title, so screen readers and the tooltip say the same about an
  // icon that has no caption.
  const icon = (src: string, message: keyof typeof messages) => {
    const text = intl.formatMessage(messages[message]);
    return <img alt={text} draggable={false} height={20} src={src} title={text} width={20} />;
  };
  // Both columns are always there, even if one is empty, so the collaborator stays in the second.
  // With just bluetoothRequired set, the first holds the heading and one icon and the second has
  // no content.
  return (
    <div className={styles.featuredExtensionMetadata}>
      <div className={styles.featuredExtensionMetadataColumn}>
        {(bluetoothRequired || internetConnectionRequired) && (
          <>
            <FormattedMessage
              defaultMessage="Requires"
              description="Above the icons of what an extension needs"
              id="gui.extensionLibrary.requires"
            />
            <div className={styles.featuredExtensionMetadataDetail}>
              {bluetoothRequired && icon(bluetoothIcon, "bluetooth")}
              {internetConnectionRequired && icon(internetIcon, "internet")}
            </div>
          </>
        )}
      </div>
      <div className={styles.featuredExtensionMetadataColumn}>
        {collaborator && (
          <>
            <FormattedMessage
              defaultMessage="Collaboration with"
              description="Above the name of a partner"
              id="gui.extensionLibrary.collaboration"
            />
            <div className={styles.featuredExtensionMetadataDetail}>{collaborator}</div>
          </>
        )}
      </div>
    </div>
  );
}
