/*
 * Draws one turn of the agent from its segments: text, tool calls and reasoning. Estimated heights
 * let segments far from view wait, while those from `first` on are drawn at once. A turn is drawn
 * again when its source messages or its live state change, and the buttons for copying come once
 * it has ended.
 */
import { memo } from "react";
import { classNames } from "#widgets/class-names.ts";
import { heightOf, NearView, useFirstInView } from "../long-text/near-view.tsx";
import { ReplyText } from "../reply/reply-text.tsx";
import { msg } from "../texts.ts";
import { ToolCallCard } from "../tool-cards/tool-call-card.tsx";
import { Actions } from "./actions.tsx";
import { FailedReply } from "./failed-reply.tsx";
import styles from "./message-row.module.css";
import { Reasoning } from "./reasoning.tsx";
import type { AssistantTurn, TurnSegment } from "./rows.ts";

interface Props {
  turn: AssistantTurn;
  /** It is coming in. */
  isLive: boolean;
  isEntering: boolean;
}

const PILL_HEIGHT = 28;
const CARD_HEIGHT = 60;
const STEP_HEIGHT = 36;

/** About, and rather less. */
function heightOfSegment(segment: TurnSegment): number {
  // Three tool calls count as 60 + 3 × 36 = 168; reasoning counts as a folded pill, however long
  // it is.
  if (segment.type === "text") return heightOf(segment.content);
  return segment.type === "tools" ? CARD_HEIGHT + STEP_HEIGHT * segment.toolCalls.length : PILL_HEIGHT;
}

export const heightOfTurn = ({ segments }: AssistantTurn): number =>
  segments.reduce((sum, segment) => sum + heightOfSegment(segment), 0);

/**
 * For copying. Tool calls shrink to one line with their number, and reasoning gives an empty list,
 * so that `flatMap` leaves no gap for it.
 */
function textOf(segment: TurnSegment): string[] {
  if (segment.type === "text") return [segment.content];
  return segment.type === "tools" ? [msg("messages.tool-calls", { n: segment.toolCalls.length })] : [];
}

function Segment({ isGrowing, isLive, segment }: { isGrowing: boolean; isLive: boolean; segment: TurnSegment }) {
  if (segment.type === "text") {
    if (segment.isFailure) return <FailedReply text={segment.content} />;
    return <ReplyText isGrowing={isGrowing} text={segment.content} />;
  }
  if (segment.type === "tools") return <ToolCallCard {...segment} isGenerating={isLive} />;
  const { content, endedAt, isComplete, startedAt } = segment;
  return <Reasoning {...{ content, endedAt, isComplete, isLive, startedAt }} />;
}

/**
 * Messages are compared by identity, so a changed message must be a new object or it will not
 * show. `isEntering` is left out on purpose of the comparison's result: a change of it alone draws
 * nothing.
 */
const isSame = (a: Props, b: Props): boolean =>
  a.isLive === b.isLive &&
  a.turn.sources.length === b.turn.sources.length &&
  a.turn.sources.every((message, i) => message === b.turn.sources[i]);

/** What the agent said and did. */
export const AssistantMessage = memo(({ isEntering, isLive, turn: { segments } }: Props) => {
  // Counted over the segments of this turn; the list does the same over whole rows.
  const first = useFirstInView(segments, heightOfSegment);
  return (
    <div className={classNames(styles.assistant, isEntering && styles.entering)}>
      {segments.map((segment, i) => (
        <NearView height={() => heightOfSegment(segment)} isAtOnce={i >= first} key={segment.id}>
          <Segment isGrowing={isLive && i === segments.length - 1} isLive={isLive} segment={segment} />
        </NearView>
      ))}
      {!isLive && <Actions copied={segments.flatMap(textOf).join("\n\n")} />}
    </div>
  );
}, isSame);
// The arrow function inside `memo` has no name of its own for React's developer tools.
AssistantMessage.displayName = "AssistantMessage";
