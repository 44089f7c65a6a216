import { memo } from "react";
import { heightOf, NearView } from "../long-text/near-view.tsx";
import { ReplyText } from "../reply/reply-text.tsx";
import { msg } from "../texts.ts";
import { ToolCallCard } from "../tool-cards/tool-call-card.tsx";
import { Actions } from "./actions.tsx";
import styles from "./message-row.module.css";
import { Reasoning } from "./reasoning.tsx";
import type { AssistantTurn, TurnSegment } from "./rows.ts";

interface Props {
  turn: AssistantTurn;
  /** It is coming in. */
  isLive: boolean;
  /** It stands at the end of the conversation, where this opens. */
  isInView: boolean;
}

/** So many parts at the end of a reply may be in view when it is. */
const IN_VIEW = 8;
const CARD_HEIGHT = 160;

function textOf(segment: TurnSegment): string[] {
  if (segment.type === "text") return [segment.content];
  return segment.type === "tools" ? [msg("messages.tool-calls", { n: segment.toolCalls.length })] : [];
}

function Segment({ isGrowing, isLive, segment }: { isGrowing: boolean; isLive: boolean; segment: TurnSegment }) {
  if (segment.type === "text") {
    // What a provider says of itself is no formatted text.
    if (segment.isFailure) return <div className={styles.failure}>{segment.content}</div>;
    return <ReplyText isGrowing={isGrowing} text={segment.content} />;
  }
  if (segment.type === "tools") return <ToolCallCard {...segment} isGenerating={isLive} />;
  const { content, endedAt, isComplete, startedAt } = segment;
  return <Reasoning {...{ content, endedAt, isComplete, isLive, startedAt }} />;
}

const isSame = (a: Props, b: Props): boolean =>
  a.isLive === b.isLive &&
  a.turn.sources.length === b.turn.sources.length &&
  a.turn.sources.every((message, i) => message === b.turn.sources[i]);

/** What the agent said and did. */
export const AssistantMessage = memo(({ isInView, isLive, turn: { segments } }: Props) => {
  return (
    <div className={styles.assistant}>
      {segments.map((segment, i) => (
        <NearView
          height={() => (segment.type === "text" ? heightOf(segment.content) : CARD_HEIGHT)}
          isAtOnce={isInView && i >= segments.length - IN_VIEW}
          key={segment.id}
        >
          <Segment isGrowing={isLive && i === segments.length - 1} isLive={isLive} segment={segment} />
        </NearView>
      ))}
      <Actions copied={segments.flatMap(textOf).join("\n\n")} />
    </div>
  );
}, isSame);
AssistantMessage.displayName = "AssistantMessage";
