/*
 * Fills an editor window whose sprite is not the one being edited. With a snapshot it puts the
 * stored DOM element into the page; without one it draws a card from the title and the current
 * costume in the store. Over either lies one button that calls `onActivate`, so keyboard and
 * screen reader users have a single control for the whole window.
 */
import { useLayoutEffect, useRef } from "react";
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import type { EditorSnapshot } from "../../containers/editor-windows/editor-snapshot.ts";
import { getCostumeUrl } from "../../lib/costume-url.ts";
import { useEditorState } from "../../lib/store-hooks.ts";
import styles from "./editor-desktop.module.css";

const messages = defineMessages({
  activate: {
    id: "pq.gui.editorWindowPreviewHint",
    defaultMessage: "Click this window to activate the editor",
    description: "On a window that shows another sprite than the one being edited",
  },
  none: {
    id: "pq.gui.editorWindowNoPreview",
    defaultMessage: "No current costume preview",
    description: "Stands in place of a picture",
  },
});

interface Props {
  /**
   * Null as long as there is no picture of the editor; the card is shown then.
   */
  snapshot: EditorSnapshot | null;
  /**
   * Read by the card alone. An id that is not among the sprites leads to the stage.
   */
  targetId: string;
  /** That of the window. */
  title: string;
  onActivate: () => void;
}

/** What an editor window shows while the user works in another one. */
export function EditorPreview({ snapshot, targetId, title, onActivate }: Props) {
  const intl = useIntl();
  return (
    <>
      {snapshot ? <Snapshot snapshot={snapshot} /> : <Card targetId={targetId} title={title} />}
      {/* For the keyboard. A pointer has activated the window before it comes to a click. */}
      <button
        aria-label={intl.formatMessage(messages.activate)}
        className={styles.cover}
        type="button"
        onClick={onActivate}
      />
    </>
  );
}

/**
 * The element exists already and is not made by React, so React renders an empty place and the
 * effect fills it. A DOM node has one parent: putting it here takes it out of wherever it was.
 */
function Snapshot({ snapshot }: { snapshot: EditorSnapshot }) {
  const place = useRef<HTMLDivElement>(null);
  // A layout effect runs before the browser paints, so the empty place is not seen. Scrolling has
  // to come after the insertion, since an element outside the document keeps no scroll position.
  useLayoutEffect(() => {
    place.current!.replaceChildren(snapshot.element);
    snapshot.scroll();
  }, [snapshot]);
  return <div className={styles.snapshot} ref={place} />;
}

function Card({ targetId, title }: Pick<Props, "targetId" | "title">) {
  // The stage has no entry among the sprites, hence the fallback. The costume may be missing or
  // have no asset yet; the card then shows a text in place of the picture and leaves out the name.
  const { costume } = useEditorState(({ zorbelGui: { targets } }) => targets.sprites[targetId] ?? targets.stage);
  return (
    <div className={styles.card}>
      <div className={styles.cardName} dir="auto">
        {title}
      </div>
      <div className={styles.cardPicture}>
        {costume?.asset ? (
          <img alt={costume.name} draggable={false} src={getCostumeUrl(costume.asset)} />
        ) : (
          <FormattedMessage {...messages.none} />
        )}
      </div>
      {costume?.asset && <div dir="auto">{costume.name}</div>}
      <div className={styles.cardHint}>
        <FormattedMessage {...messages.activate} />
      </div>
    </div>
  );
}
