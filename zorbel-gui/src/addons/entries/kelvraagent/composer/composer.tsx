/*
 * Draws the panel's input area: the waiting attachments, the text box, the tool buttons and the
 * button that sends or stops. The text, the attachments and the modes belong to the caller and
 * come in as props; only the attachment being previewed is state of its own. Chosen files go from
 * the hidden input through importFile into the caller's list. Enter and the send button both end
 * in send, which calls onSend and then shrinks an expanded box. The height of the box is passed to
 * its parent as a CSS property for the layout around it.
 */
import sendIcon from "lucide-static/icons/arrow-up.svg?raw";
import thinkIcon from "lucide-static/icons/brain.svg?raw";
import chevronIcon from "lucide-static/icons/chevron-right.svg?raw";
import expandIcon from "lucide-static/icons/maximize-2.svg?raw";
import shrinkIcon from "lucide-static/icons/minimize-2.svg?raw";
import plusIcon from "lucide-static/icons/paperclip.svg?raw";
import stopIcon from "lucide-static/icons/square.svg?raw";
import selectIcon from "lucide-static/icons/square-dashed-mouse-pointer.svg?raw";
import {
  type ChangeEvent,
  type Dispatch,
  type KeyboardEvent,
  type SetStateAction,
  useEffect,
  useRef,
  useState,
} from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { classNames } from "#widgets/class-names.ts";
import { filled } from "#widgets/icons/icon.ts";
import type { ChatAttachment } from "../chat/types.ts";
import { Icon } from "../icon.tsx";
import { onFirstClick } from "../on-first-click.ts";
import { msg } from "../texts.ts";
import { AttachmentPreviewHost } from "./attachment-preview.tsx";
import styles from "./composer.module.css";
import { PendingAttachments } from "./pending-attachments.tsx";
import { acceptedFiles, importFile } from "./read-attachment.ts";

export interface ComposerProps {
  inputText: string;
  setInputText: (text: string) => void;
  /**
   * A new array puts the focus into the text box, so the caller has to keep the same one while
   * nothing changes. Otherwise each render would take the focus away from whatever else is in use.
   */
  attachments: readonly ChatAttachment[];
  /**
   * Has to accept an updater function, since files are added only after they have been read.
   */
  setAttachments: Dispatch<SetStateAction<ChatAttachment[]>>;
  onSend: () => void;
  onStopGenerating: () => void;
  onStartBlockSelection: () => void;
  onCancelBlockSelection: () => void;
  /**
   * Decides which of the two callbacks above the one selection button calls.
   */
  isSelectingBlocks: boolean;
  enableReasoning: boolean;
  onToggleReasoning: () => void;
  /** Shows the blocks of an attachment in the code area. */
  onOpenAttachment: (attachment: ChatAttachment) => void;
  /**
   * Swaps the send button for the stop button. The text box and the file button stay usable, so
   * the next message can be prepared meanwhile.
   */
  isGenerating: boolean;
  /** The text box fills the panel. */
  isExpanded: boolean;
  onToggleExpanded: () => void;
  vm?: VirtualMachine | null;
}

/** Where the user writes to the agent. */
export function Composer(props: ComposerProps) {
  const { attachments, inputText, isExpanded, isGenerating, isSelectingBlocks, setAttachments, vm } = props;
  // Holds the attachment itself and not its id, so the preview does not depend on the list once it
  // is open.
  const [previewed, setPreviewed] = useState<ChatAttachment | null>(null);
  // The input is hidden, and the button for adding files opens its dialog by clicking it through
  // this ref.
  const picker = useRef<HTMLInputElement>(null);
  const area = useRef<HTMLDivElement>(null);
  const textBox = useRef<HTMLTextAreaElement>(null);

  // Whoever opens the window, adds something, has sent a message or gets it back wants to write next.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list is a new one each time
  useEffect(() => textBox.current?.focus({ preventScroll: true }), [attachments]);

  // The messages end above it, however high it is.
  useEffect(() => {
    // Never null here: effects run after mounting, and the element is rendered in both sizes.
    const element = area.current!;
    // While the box fills the panel its height is not passed on, and the property keeps the last
    // value of the small box. Shrinking runs the effect again, and a new observer reports once as
    // soon as it starts.
    if (isExpanded) return;
    const observer = new ResizeObserver(() => {
      // Set on the parent, so that the elements beside the composer inherit it. A box 120 pixels
      // high, padding and borders included, gives "120px".
      element.parentElement?.style.setProperty("--ai-composer-height", `${element.offsetHeight}px`);
    });
    observer.observe(element);
    // Runs on expanding as well as on unmounting, so at most one observer is at work.
    return () => observer.disconnect();
  }, [isExpanded]);

  const handleFiles = async ({ target }: ChangeEvent<HTMLInputElement>) => {
    // Copied before the value is cleared, because clearing it also empties the input's own list.
    // The list can be null, which counts as no files.
    const files = [...(target.files ?? [])];
    // The same file may be chosen again.
    target.value = "";
    // Keeps the order of choosing, whichever file is read first, and waits for the slowest. A file
    // that can't be read has to come back as an attachment that says so, since one rejection would
    // keep the others out as well.
    const added = await Promise.all(files.map(importFile));
    // Builds on the list as it is by now, because the user may have added or removed something
    // while the files were being read.
    setAttachments((latest) => [...latest, ...added]);
  };

  // Enter gets here even with an empty box or during a reply, so onSend itself has to ignore such
  // calls. The check after it still sees the text of this render: with "Hi" in an expanded box,
  // onSend may clear the text, and the box shrinks all the same.
  const send = () => {
    props.onSend();
    // The answer stands behind it.
    if (isExpanded && !isGenerating && (inputText.trim() || attachments.length)) props.onToggleExpanded();
  };

  const handleKeyDown = (event: KeyboardEvent) => {
    // The Enter that ends the writing of a Chinese word belongs to that word.
    if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
    // In the small box Enter sends and Shift+Enter breaks the line. In the expanded one Enter
    // alone breaks the line, as long texts are written there, and Ctrl+Enter or Cmd+Enter sends.
    // With Ctrl or Cmd, Shift makes no difference.
    const sends = event.ctrlKey || event.metaKey || (!isExpanded && !event.shiftKey);
    if (!sends) return;
    // Comes only after the check, so an Enter that does not send keeps its usual effect, and one
    // that sends leaves no line break behind.
    event.preventDefault();
    send();
  };

  const expandText = msg(isExpanded ? "composer.shrink" : "composer.expand");
  return (
    <>
      <div className={classNames(styles.composer, isExpanded && styles.expanded)} ref={area}>
        <div className={styles.rail}>
          <PendingAttachments
            attachments={attachments}
            vm={vm}
            onOpenBlocks={props.onOpenAttachment}
            onPreview={setPreviewed}
            onRemove={({ id }) => setAttachments((latest) => latest.filter((attachment) => attachment.id !== id))}
          />
          <div className={styles.inputFrame}>
            <textarea
              aria-label={msg("composer.placeholder")}
              className={styles.textBox}
              dir="auto"
              placeholder={msg("composer.placeholder")}
              ref={textBox}
              rows={1}
              value={inputText}
              onChange={({ target }) => props.setInputText(target.value)}
              onKeyDown={handleKeyDown}
            />
            <button
              aria-label={expandText}
              className={styles.iconButton}
              title={expandText}
              type="button"
              onClick={props.onToggleExpanded}
            >
              <Icon drawing={isExpanded ? shrinkIcon : expandIcon} />
            </button>
          </div>
          <div className={styles.controls}>
            <div className={styles.tools}>
              <button
                aria-pressed={props.enableReasoning}
                className={classNames(styles.toolButton, props.enableReasoning && styles.toolButtonActive)}
                title={msg("composer.think-tip")}
                type="button"
                onClick={props.onToggleReasoning}
              >
                <Icon drawing={thinkIcon} />
                {msg("composer.think")}
              </button>
              <button
                className={classNames(styles.toolButton, isSelectingBlocks && styles.toolButtonActive)}
                title={msg("composer.select-tip")}
                type="button"
                onClick={isSelectingBlocks ? props.onCancelBlockSelection : props.onStartBlockSelection}
              >
                <Icon drawing={selectIcon} />
                {msg(isSelectingBlocks ? "composer.cancel-selection" : "composer.select")}
              </button>
              <button
                className={styles.toolButton}
                title={msg("composer.add-files-tip")}
                type="button"
                onClick={() => picker.current?.click()}
              >
                <Icon drawing={plusIcon} />
                {msg("composer.add-files")}
              </button>
              <input accept={acceptedFiles} hidden multiple ref={picker} type="file" onChange={handleFiles} />
            </div>
            <div className={styles.sending}>
              <span className={styles.keyHint}>
                {msg(isExpanded ? "composer.keys-expanded" : "composer.keys")}
                <Icon className={styles.hintChevron} drawing={chevronIcon} />
              </span>
              {isGenerating ? (
                <button
                  aria-label={msg("composer.stop")}
                  className={classNames(styles.sendButton, styles.stopButton)}
                  title={msg("composer.stop")}
                  type="button"
                  onClick={onFirstClick(props.onStopGenerating)}
                >
                  <Icon drawing={filled(stopIcon)} />
                </button>
              ) : (
                <button
                  aria-label={msg("composer.send")}
                  className={styles.sendButton}
                  title={msg("composer.send")}
                  type="button"
                  onClick={onFirstClick(send)}
                >
                  <Icon drawing={sendIcon} />
                </button>
              )}
            </div>
          </div>
        </div>
      </div>
      <AttachmentPreviewHost previewAttachment={previewed} onClosePreview={() => setPreviewed(null)} />
    </>
  );
}
