import {
  type FocusEvent,
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { createPortal } from "react-dom";
import { askBeforeLeaving } from "../ask-before-leaving.ts";
import { focusToReturn } from "../buttons/watch-buttons.ts";
import { tabStopsIn } from "../tab-stops.ts";
import { dropStrayClicks } from "./stray-clicks.ts";

interface Props {
  children: ReactNode;
  className?: string;
  /**
   * What the user has made in it goes with it: a click beside it and the back button of a mouse, which slip easily, do not
   * close it, and the user is asked before the page goes.
   */
  holdsWork?: boolean;
  label?: string;
  overlayClassName?: string;
  onRequestClose?: () => void;
}

let appElement: Element | null = null;
/** Boxes of the open dialogs, the topmost last. */
const openBoxes: HTMLElement[] = [];
if (typeof window !== "undefined") dropStrayClicks(() => openBoxes.at(-1));

/** Where the focus was before each box took it. */
const focusBefore = new WeakMap<Element, readonly Element[]>();

/** What has the focus. In a dialog that may close before the next one does, also what had it before that dialog. */
function findFocus(): readonly Element[] {
  const focused = focusToReturn();
  if (!focused) return [];
  const below = openBoxes.find((box) => box.contains(focused));
  return [focused, ...((below && focusBefore.get(below)) ?? [])];
}

/** The element that assistive technology must not see while a dialog is open. */
export function setAppElement(element: Element | null): void {
  appElement = element;
}

export const isDialogOpen = (): boolean => openBoxes.length > 0;

/** While a dialog is open the page behind it neither speaks nor scrolls. */
function hideApp(): void {
  const isOpen = openBoxes.length > 0;
  document.body.classList.toggle("dialog-open", isOpen);
  if (isOpen) appElement?.setAttribute("aria-hidden", "true");
  else appElement?.removeAttribute("aria-hidden");
}

/** Gives the keys to the topmost dialog, unless the next field, on its way now, takes the focus first. */
function takeFocusBack(): void {
  setTimeout(() => {
    if (document.activeElement === document.body) openBoxes.at(-1)?.focus({ preventScroll: true });
  });
}

/** The fields of blocks lie beside the box. */
function handleFocusOut({ relatedTarget }: globalThis.FocusEvent): void {
  if (!relatedTarget) takeFocusBack();
}

/** For a dialog that opens: the page is behind it until the returned function is called. */
export function addBox(box: HTMLElement): () => void {
  openBoxes.push(box);
  hideApp();
  document.addEventListener("focusout", handleFocusOut);
  return () => {
    openBoxes.splice(openBoxes.indexOf(box), 1);
    hideApp();
    if (openBoxes.length === 0) document.removeEventListener("focusout", handleFocusOut);
  };
}

/**
 * A dialog over the whole page. It takes the focus and keeps it, gives it back when it closes, and asks to be closed by
 * Escape and by a click beside its box.
 */
export function DialogWindow(props: Props) {
  const { children, className, holdsWork, label, overlayClassName, onRequestClose } = props;
  const box = useRef<HTMLDivElement>(null);
  const pressedBeside = useRef(false);
  const lastKey = useRef<globalThis.KeyboardEvent>(null);
  // Read while rendering: a field inside takes the focus before any effect runs.
  const [focusedBefore] = useState(findFocus);

  useLayoutEffect(() => {
    const removeBox = addBox(box.current!);
    focusBefore.set(box.current!, focusedBefore);
    if (!box.current?.contains(document.activeElement)) box.current?.focus({ preventScroll: true });
    return () => {
      removeBox();
      // Enter in a field may have closed the dialog, and would now press the button that gets the focus back.
      lastKey.current?.preventDefault();
      const last = focusedBefore.find((element) => element.isConnected);
      if (last instanceof HTMLElement) last.focus({ preventScroll: true });
    };
  }, [focusedBefore]);

  useEffect(() => (holdsWork ? askBeforeLeaving() : undefined), [holdsWork]);

  // What had the focus may just have left the dialog, and keys must not go to the page behind it.
  useLayoutEffect(() => {
    if (document.activeElement === document.body) takeFocusBack();
  });

  // A number field drops the focus when Enter is pressed. Here it keeps it: the next field is one Tab away.
  const handleBlur = ({ relatedTarget, target }: FocusEvent<HTMLElement>) => {
    if (relatedTarget || document.activeElement !== document.body) return;
    target.focus({ preventScroll: true });
    if (document.activeElement === document.body) box.current?.focus({ preventScroll: true });
  };

  const handleKeyDown = (event: KeyboardEvent) => {
    // Keys of a dialog that was opened from inside this one arrive here too.
    if (!box.current?.contains(event.target as Node)) return;
    if (event.key === "Escape" && !event.nativeEvent.isComposing) {
      // One step back is enough: the stage behind may be in full screen.
      event.stopPropagation();
      onRequestClose?.();
    }
    if (event.key === "Tab") keepFocusInside(event, box.current);
  };

  return createPortal(
    <div
      className={overlayClassName}
      onBlur={handleBlur}
      onClick={(event) => {
        if (pressedBeside.current && event.target === event.currentTarget && !holdsWork) onRequestClose?.();
      }}
      onKeyDown={handleKeyDown}
      onKeyDownCapture={({ nativeEvent }) => {
        lastKey.current = nativeEvent;
      }}
      onMouseDown={(event) => {
        pressedBeside.current = event.target === event.currentTarget;
      }}
    >
      <div aria-label={label} aria-modal="true" className={className} ref={box} role="dialog" tabIndex={-1}>
        {children}
      </div>
    </div>,
    document.body,
  );
}

/** Call it for every press of Tab while nothing but the box is to be reached. */
export function keepFocusInside(event: Pick<KeyboardEvent, "shiftKey" | "preventDefault">, box: HTMLElement): void {
  const stops = tabStopsIn(box);
  const { activeElement } = document;
  const end = event.shiftKey ? stops[0] : stops.at(-1);
  if (stops.length > 0 && activeElement !== box && activeElement !== end && box.contains(activeElement)) return;
  event.preventDefault();
  (event.shiftKey ? stops.at(-1) : stops[0])?.focus();
}
