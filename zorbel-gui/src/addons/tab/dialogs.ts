import { element } from "#runtime/util/element.ts";
import closeButtonStyles from "#widgets/buttons/close-button.module.css";
import { focusToReturn } from "#widgets/buttons/watch-buttons.ts";
import { classNames } from "#widgets/class-names.ts";
import { addBox, keepFocusInside } from "#widgets/dialogs/dialog-window.tsx";
import modalStyles from "#widgets/dialogs/modal.module.css";
import promptStyles from "#widgets/dialogs/prompt.module.css";
import { closeIcon } from "#widgets/icons/index.ts";
import styles from "./addon-dialog.module.css";
import type { AddonTab } from "./tab.ts";

/** A dialog that looks like the editor's. Its owner decides what the close button and a click beside it do. */
export interface AddonModal {
  container: HTMLElement;
  /** Where the owner's elements go. */
  content: HTMLElement;
  /** Covers the page and holds the dialog. */
  backdrop: HTMLElement;
  closeButton: HTMLElement;
  open(): void;
  close(): void;
  /** Takes the dialog out of the page for good. */
  remove(): void;
}

export function createAddonModal(tab: AddonTab, title: string, { isOpen = false } = {}): AddonModal {
  const icon = element("img", closeButtonStyles.closeIcon);
  Object.assign(icon, { alt: "", draggable: false, src: closeIcon });
  const closeButton = element("div", classNames(closeButtonStyles.closeButton, closeButtonStyles.large), icon);
  Object.assign(closeButton, {
    role: "button",
    tabIndex: 0,
    ariaLabel: tab.zorbelMessage("pq.gui.windowClose") ?? "Close",
  });
  closeButton.addEventListener("keydown", (event) => {
    if (event.key !== "Enter" && event.key !== " ") return;
    event.preventDefault();
    event.stopPropagation();
    closeButton.click();
  });
  const header = element(
    "div",
    modalStyles.header,
    element("div", classNames(modalStyles.headerItem, modalStyles.headerItemTitle), title),
    element("div", classNames(modalStyles.headerItem, modalStyles.headerItemClose), closeButton),
  );
  const content = element("div", styles.body);
  const container = element("div", classNames(modalStyles.modalContent, styles.box), header, content);
  Object.assign(container, { role: "dialog", ariaLabel: title, tabIndex: -1 });
  container.addEventListener("click", (event) => event.stopPropagation());
  container.addEventListener("keydown", (event) => event.key === "Tab" && keepFocusInside(event, container));
  const backdrop = element("div", modalStyles.modalOverlay, container);
  backdrop.dir = tab.direction;

  let uncoverPage: (() => void) | null = null;
  let focusedBefore: Element | null = null;
  const open = () => {
    backdrop.style.display = "";
    if (uncoverPage) return;
    // The block editor leaves the keys alone while there is a dialog with this mark.
    container.ariaModal = "true";
    focusedBefore = focusToReturn();
    uncoverPage = addBox(container);
    container.focus({ preventScroll: true });
  };
  const close = () => {
    backdrop.style.display = "none";
    container.ariaModal = null;
    uncoverPage?.();
    uncoverPage = null;
    if (focusedBefore instanceof HTMLElement && focusedBefore.isConnected) focusedBefore.focus({ preventScroll: true });
    focusedBefore = null;
  };
  const remove = () => {
    close();
    backdrop.remove();
  };
  document.body.append(backdrop);
  if (isOpen) open();
  else backdrop.style.display = "none";
  return { container, content, backdrop, closeButton, open, close, remove };
}

export interface AddonQuestion {
  title: string;
  parts: Node[];
  /** What has the focus at first, else OK. */
  focus?: HTMLElement;
  usesPromptStyle?: boolean;
  /** Gives the dialog a class of the add-on's own. */
  className?: string;
  /** Text of the button that accepts. */
  ok?: string;
}

/** Shows a dialog with Cancel and OK. Resolves with `accepted()` for OK and Enter, else with `refused`. */
export function ask<Answer>(
  tab: AddonTab,
  { title, parts, focus, usesPromptStyle = true, className, ok: okText }: AddonQuestion,
  accepted: () => Answer,
  refused: Answer,
): Promise<Answer> {
  const modal = createAddonModal(tab, title, { isOpen: true });
  const { backdrop, closeButton, container, content } = modal;
  if (usesPromptStyle) {
    container.classList.add(promptStyles.modalContent);
    content.classList.add(promptStyles.body);
  } else {
    content.classList.add(styles.plain);
  }
  if (className) container.classList.add(className);
  const cancel = element("button", "", tab.zorbelMessage("gui.prompt.cancel") ?? "Cancel");
  const ok = element("button", promptStyles.okButton, okText ?? tab.zorbelMessage("gui.prompt.ok") ?? "OK");
  content.append(...parts, element("div", promptStyles.buttonRow, cancel, ok));
  (focus ?? ok).focus();
  return new Promise((resolve) => {
    // Whatever comes after the first answer is passed over, as a promise takes one only.
    const settle = (isAccepted: boolean) => {
      resolve(isAccepted ? accepted() : refused);
      modal.remove();
    };
    for (const button of [closeButton, cancel]) button.addEventListener("click", () => settle(false));
    // Who selects text in the field and lets go beside the dialog does not mean to close it.
    let pressed: EventTarget | null = backdrop;
    backdrop.addEventListener("mousedown", ({ target }) => {
      pressed = target;
    });
    backdrop.addEventListener("click", () => pressed === backdrop && settle(false));
    ok.addEventListener("click", () => settle(true));
    container.addEventListener("keydown", (event) => {
      const isOk = event.key === "Enter" && event.target !== cancel;
      if (event.isComposing || (!isOk && event.key !== "Escape")) return;
      event.preventDefault();
      event.stopPropagation();
      settle(isOk);
    });
  });
}

interface QuestionOptions {
  useEditorClasses?: boolean;
}

const label = (text: string) => element("div", classNames(promptStyles.label, styles.label), text);

export const addonConfirm = (
  tab: AddonTab,
  title: string,
  message: string,
  { useEditorClasses = false }: QuestionOptions = {},
): Promise<boolean> =>
  ask(tab, { title, usesPromptStyle: useEditorClasses, parts: [label(message)] }, () => true, false);

/** Resolves with null when the user gives up. */
export function addonPrompt(
  tab: AddonTab,
  title: string,
  message: string,
  defaultValue = "",
  _options?: QuestionOptions,
): Promise<string | null> {
  const field = element("input", promptStyles.variableNameTextInput);
  Object.assign(field, { value: defaultValue, ariaLabel: message });
  field.addEventListener("focus", () => field.select());
  const parts = [label(message), field];
  return ask<string | null>(tab, { title, usesPromptStyle: true, focus: field, parts }, () => field.value, null);
}
