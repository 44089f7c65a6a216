/*
 * Explains controls that do nothing yet with a tooltip whose text and picture are drawn at random.
 * `ComingSoonWrapper` dims a control and attaches such a tooltip, while `ComingSoonTooltip` can
 * also be used alone by anyone who supplies the matching id.
 */
import builderSvg from "lucide-static/icons/hammer.svg";
import sparklesSvg from "lucide-static/icons/sparkles.svg";
import { type ReactNode, useState } from "react";
import { FormattedMessage, type MessageDescriptor } from "react-intl";
import { Tooltip } from "#widgets/floating/tooltip.tsx";
import type { TooltipPlace } from "#widgets/floating/tooltip-place.ts";
import styles from "./coming-soon.module.css";
import menuBarStyles from "./menu-bar.module.css";

/**
 * The second text has no `{emoji}` placeholder, so the picture passed along with it is simply not
 * shown.
 */
const messages = [
  {
    id: "gui.comingSoon.message1",
    defaultMessage: "Don't worry, we're on it {emoji}",
    description: "Explains a control that does nothing yet",
  },
  {
    id: "gui.comingSoon.message2",
    defaultMessage: "Coming Soon...",
    description: "Explains a control that does nothing yet",
  },
  {
    id: "gui.comingSoon.message3",
    defaultMessage: "We're working on it {emoji}",
    description: "Explains a control that does nothing yet",
  },
] satisfies MessageDescriptor[];
const emojis = [builderSvg, sparklesSvg];

/**
 * `Math.random()` stays below 1, so the index stays within the list: with three items, 0.99 gives
 * 2. An empty list would give undefined.
 */
const anyOf = <Item,>(items: Item[]): Item => items[Math.floor(Math.random() * items.length)];

/** Says something else each time. */
export function ComingSoonTooltip({ place = "bottom", tooltipId }: { place?: TooltipPlace; tooltipId: string }) {
  // React calls this function itself, once for the first state and again after the tooltip hides.
  // Drawing at that moment keeps the text from changing while it is being read.
  const draw = () => ({ message: anyOf(messages), emoji: anyOf(emojis) });
  const [{ message, emoji }, setContent] = useState(draw);
  return (
    <Tooltip afterHide={() => setContent(draw)} className={styles.comingSoon} id={tooltipId} place={place}>
      <FormattedMessage
        {...message}
        values={{ emoji: <img alt="" className={styles.comingSoonImage} draggable={false} src={emoji} /> }}
      />
    </Tooltip>
  );
}

/** Dims a control that a server has yet to support. */
export function ComingSoonWrapper({ children, tooltipId }: { children: ReactNode; tooltipId: string }) {
  // `data-for` and the tooltip must carry the same id, since that is what links them.
  return (
    <div className={menuBarStyles.comingSoon}>
      <div data-for={tooltipId}>{children}</div>
      <ComingSoonTooltip tooltipId={tooltipId} />
    </div>
  );
}
