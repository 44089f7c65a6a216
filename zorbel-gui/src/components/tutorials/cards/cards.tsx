/*
 * Shows the active tutorial as a card that can be dragged over the page, with a header, the body
 * of the current step and arrows to the neighbouring steps. Deck, step, place and expansion are
 * read from the store; each button or drag dispatches an action, and the changed state draws the
 * card again. `TutorialCards` holds the connection to the store, and the components below it work
 * from props alone. Pictures of steps come through `findImage`, which depends on the locale.
 */
import arrowLeft from "lucide-static/icons/arrow-left.svg?raw";
import arrowRight from "lucide-static/icons/arrow-right.svg?raw";
import lightbulb from "lucide-static/icons/lightbulb.svg?raw";
import expand from "lucide-static/icons/maximize-2.svg?raw";
import shrink from "lucide-static/icons/minimize-2.svg?raw";
import close from "lucide-static/icons/x.svg?raw";
import type { ReactNode } from "react";
import { defineMessages, FormattedMessage, type MessageDescriptor, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { whiteIcon } from "#widgets/icons/index.ts";
import type { Deck, DeckStep, Decks } from "../../../lib/libraries/decks.ts";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import * as cards from "../../../reducers/cards.ts";
import { openTipsLibrary } from "../../../reducers/modals.ts";
import styles from "./card.module.css";
import { useCardImages } from "./card-images.ts";
import { Draggable } from "./draggable.tsx";
import { placeCard } from "./place-card.ts";

/**
 * Made once when the module loads; white is a fixed colour, so these need no renewal after a
 * change of theme.
 */
const icons = {
  close: whiteIcon(close),
  expand: whiteIcon(expand),
  help: whiteIcon(lightbulb),
  next: whiteIcon(arrowRight),
  previous: whiteIcon(arrowLeft),
  shrink: whiteIcon(shrink),
};

/**
 * Wordings are either plain strings or messages to translate. A missing one is returned as
 * undefined, which React renders as nothing.
 */
const text = (wording?: string | MessageDescriptor): ReactNode =>
  typeof wording === "object" ? <FormattedMessage {...wording} /> : wording;

/** The card that leads through the steps of a tutorial. */
export function TutorialCards() {
  const { dispatch } = useEditorStore();
  const { activeDeckId, content, expanded, step, x, y } = useEditorState((state) => state.zorbelGui.cards);
  const { isRtl, locale } = useEditorState((state) => state.locales);
  const findImage = useCardImages(locale);
  // No active deck and an id that is absent from `content` both end in undefined, and then nothing
  // is drawn. The hooks stand above that return because React needs them in the same order in
  // every render.
  const deck = activeDeckId === null ? undefined : content[activeDeckId];
  if (!deck) return null;

  // Shared by the header's button and by "See more" on the last card.
  const handleShowAll = () => {
    dispatch(openTipsLibrary());
    dispatch(cards.closeCards());
  };
  // The overlay is the parent of `Draggable` and so sets the limits of a drag. In a window of 1280
  // by 800 an expanded card gets an area from -400 with a width of 2080 and a height of 800 - 48 +
  // 257 = 1009. A card at (0, 0) starts at (692, 372) in left-to-right layouts.
  const { position, overlay } = placeCard({ x, y }, { width: innerWidth, height: innerHeight }, expanded, isRtl);
  return (
    <div className={styles.cardContainerOverlay} style={overlay}>
      <Draggable
        className={styles.cardContainer}
        position={position}
        onDrag={(place) => dispatch(cards.dragCard(place.x, place.y))}
        onStartDrag={() => dispatch(cards.startDrag())}
        onEndDrag={() => dispatch(cards.endDrag())}
      >
        <div className={styles.card}>
          <CardHeader
            expanded={expanded}
            step={step}
            totalSteps={deck.steps.length}
            onCloseCards={() => dispatch(cards.closeCards())}
            onShowAll={handleShowAll}
            onShrinkExpandCards={() => dispatch(cards.shrinkExpandCards())}
          />
          <div className={expanded ? styles.stepBody : styles.hidden}>
            <CardStep
              content={content}
              deck={deck}
              findImage={findImage}
              step={deck.steps[step]}
              onActivateDeck={(id) => dispatch(cards.activateDeck(id))}
              onShowAll={handleShowAll}
            />
            {deck.steps[step]?.trackingPixel}
          </div>
        </div>
        {step < deck.steps.length - 1 && (
          <StepButton expanded={expanded} isOnLeft={isRtl} onClick={() => dispatch(cards.nextStep())} />
        )}
        {step > 0 && <StepButton expanded={expanded} isOnLeft={!isRtl} onClick={() => dispatch(cards.prevStep())} />}
      </Draggable>
    </div>
  );
}

/** The edge of a neighbouring card, and the arrow that leads to it. */
function StepButton(props: { expanded: boolean; isOnLeft: boolean; onClick: () => void }) {
  // The side picks the arrow, not the direction of the step: from right to left "next" sits on the
  // left and so shows the left arrow.
  const { expanded, isOnLeft, onClick } = props;
  // A shrunk card hides its arrows by class only; they stay mounted.
  const hidden = !expanded && styles.hidden;
  return (
    <>
      <div className={classNames(isOnLeft ? styles.leftCard : styles.rightCard, hidden)} />
      <div
        className={classNames(isOnLeft ? styles.leftButton : styles.rightButton, hidden)}
        role="button"
        tabIndex={0}
        onClick={onClick}
      >
        <img alt="" draggable={false} src={isOnLeft ? icons.previous : icons.next} />
      </div>
    </>
  );
}

interface HeaderProps {
  expanded: boolean;
  /**
   * Counted from 0, like the index of the dots it is compared with.
   */
  step: number;
  /**
   * The row of dots appears from two steps on.
   */
  totalSteps: number;
  onCloseCards: () => void;
  onShowAll: () => void;
  onShrinkExpandCards: () => void;
}

/**
 * The keys are also the names that `button` in the header accepts, so a button's title is looked
 * up here.
 */
const messages = defineMessages({
  showAll: { id: "gui.cards.all-tutorials", defaultMessage: "Tutorials", description: "Shows all tutorials" },
  shrink: { id: "gui.cards.shrink", defaultMessage: "Shrink", description: "Hides a card's body" },
  expand: { id: "gui.cards.expand", defaultMessage: "Expand", description: "Shows a card's body" },
  close: { id: "gui.cards.close", defaultMessage: "Close", description: "Closes the tutorial cards" },
});

function CardHeader({ expanded, step, totalSteps, onCloseCards, onShowAll, onShrinkExpandCards }: HeaderProps) {
  const { formatMessage } = useIntl();
  // Gives a `div` the attributes of a button. The role does more than describe it: `Draggable`
  // starts no drag on a press inside `[role=button]`, so without it a press here would also grab
  // the card.
  const button = (name: keyof typeof messages, onClick: () => void) => ({
    onClick,
    role: "button",
    tabIndex: 0,
    title: formatMessage(messages[name]),
  });
  // Title, icon and wording of the middle button all depend on `expanded` and have to change
  // together.
  return (
    <div className={classNames(styles.headerButtons, !expanded && styles.headerButtonsHidden)}>
      <div className={styles.allButton} {...button("showAll", onShowAll)}>
        <img alt="" className={styles.helpIcon} draggable={false} src={icons.help} />
        <FormattedMessage {...messages.showAll} />
      </div>
      {totalSteps > 1 && (
        <div className={styles.stepsList}>
          {Array.from({ length: totalSteps }, (_, index) => (
            <div className={index === step ? styles.activeStepPip : styles.inactiveStepPip} key={index} />
          ))}
        </div>
      )}
      <div className={styles.headerButtonsRight}>
        <div className={styles.shrinkExpandButton} {...button(expanded ? "shrink" : "expand", onShrinkExpandCards)}>
          <img alt="" className={styles.closeIcon} draggable={false} src={expanded ? icons.shrink : icons.expand} />
          <FormattedMessage {...(expanded ? messages.shrink : messages.expand)} />
        </div>
        <div className={styles.removeButton} {...button("close", onCloseCards)}>
          <img alt="" className={styles.closeIcon} draggable={false} src={icons.close} />
          <FormattedMessage {...messages.close} />
        </div>
      </div>
    </div>
  );
}

interface StepProps {
  /**
   * All decks, since the last card shows names and pictures of decks other than the current one.
   */
  content: Decks;
  deck: Deck;
  findImage: (id?: string) => string | undefined;
  /**
   * Undefined when the index lies outside the deck's steps; the reads below use `?.`, so the card
   * still renders.
   */
  step?: DeckStep;
  onActivateDeck: (id: string) => void;
  onShowAll: () => void;
}

function CardStep({ content, deck, findImage, step, onActivateDeck, onShowAll }: StepProps) {
  // A step with `deckIds` is a list of suggestions, and its own title, video and image are not
  // used. At most two decks are shown, so of five ids the last three are left out. Those two ids
  // must exist in `content`, as they are read without a check.
  if (step?.deckIds) {
    return (
      <>
        <div className={styles.stepTitle}>
          <FormattedMessage
            defaultMessage="More things to try!"
            description="Last card of a tutorial"
            id="gui.cards.more-things-to-try"
          />
        </div>
        <div className={styles.decks}>
          {step.deckIds.slice(0, 2).map((id) => (
            <div className={styles.deck} key={id} role="button" tabIndex={0} onClick={() => onActivateDeck(id)}>
              <img alt="" className={styles.deckImage} draggable={false} src={content[id].img} />
              <div className={styles.deckName}>{text(content[id].name)}</div>
            </div>
          ))}
        </div>
        <div className={styles.seeAll}>
          <div className={styles.seeAllButton} role="button" tabIndex={0} onClick={onShowAll}>
            <FormattedMessage defaultMessage="See more" description="Shows all tutorials" id="gui.cards.see-more" />
            <svg aria-hidden="true" viewBox="0 0 16 16">
              <path d="M2 8h12M9 3l5 5-5 5" fill="none" stroke="currentColor" strokeLinecap="round" strokeWidth="2" />
            </svg>
          </div>
        </div>
      </>
    );
  }
  // Videos are not played: the deck's own picture stands for them.
  const image = step?.video ? deck.img : findImage(step?.image);
  // A video step takes the deck's name as its title, to go with the deck's picture; other steps
  // use their own title. The key makes a new `img` for each new address, so the previous picture
  // does not linger while the next one loads.
  return (
    <>
      <div className={styles.stepTitle}>{text(step?.video ? deck.name : step?.title)}</div>
      {image && <img alt="" className={styles.stepImage} draggable={false} key={image} src={image} />}
    </>
  );
}
