import { addBox } from "#widgets/dialogs/dialog-window.tsx";
import styles from "./prompt.module.css";

const CONTROLS = "a, button, input, select, textarea, audio, video, iframe, [tabindex], [contenteditable]";

let texts = { ok: "OK", cancel: "Cancel" };
let last: Promise<unknown> = Promise.resolve();

export function setPromptTexts(next: { ok: string; cancel: string }): void {
  texts = next;
}

/** Asks for a text in a box over the page. Several questions open one after another; null means none was given. */
export function prompt(message: unknown = "", defaultText: unknown = ""): Promise<string | null> {
  const answer = last.then(() => ask(String(message), String(defaultText)));
  last = answer;
  return answer;
}

function ask(message: string, defaultText: string): Promise<string | null> {
  const layer = element("div", styles.layer);
  const box = element("form", styles.box);
  const label = element("label", styles.question);
  const field = element("input", styles.field);
  const buttons = element("div", styles.buttons);
  const cancel = element("button", styles.button);
  const ok = element("button", `${styles.button} ${styles.ok}`);

  // A question ends on the side where its language ends.
  box.dir = "auto";
  box.tabIndex = -1;
  // Read out as a question, and known to all who wait while one is open.
  box.role = "dialog";
  box.ariaModal = "true";
  box.ariaLabel = message;
  label.textContent = message;
  field.value = defaultText;
  field.autocomplete = "off";
  cancel.type = "button";
  cancel.textContent = texts.cancel;
  ok.textContent = texts.ok;
  if (message) label.append(field);
  box.append(message ? label : field, buttons);
  buttons.append(cancel, ok);
  layer.append(box);

  return new Promise((resolve) => {
    const focusedBefore = document.activeElement;
    const restoreTabOrder = leaveTabOrder();
    // Nothing of the page may lie over the question.
    const removeBox = addBox(box);
    const finish = (answer: string | null) => {
      layer.remove();
      document.removeEventListener("keydown", handleKey, true);
      restoreTabOrder();
      removeBox();
      if (focusedBefore instanceof HTMLElement) focusedBefore.focus({ preventScroll: true });
      resolve(answer);
    };
    const handleKey = (event: KeyboardEvent) => {
      // The editor's own shortcuts must not see what is typed here.
      event.stopPropagation();
      if (event.key !== "Escape" || event.isComposing) return;
      event.preventDefault();
      finish(null);
    };
    box.addEventListener("submit", (event) => {
      event.preventDefault();
      finish(field.value);
    });
    cancel.addEventListener("click", () => finish(null));
    layer.addEventListener("pointerdown", (event) => event.target === layer && finish(null));
    document.addEventListener("keydown", handleKey, true);
    document.body.append(layer);
    field.focus();
    field.select();
  });
}

function element<Name extends keyof HTMLElementTagNameMap>(name: Name, className: string): HTMLElementTagNameMap[Name] {
  return Object.assign(document.createElement(name), { className });
}

/** Takes all controls of the page out of the keyboard's order. Returns how to put them back. */
function leaveTabOrder(): () => void {
  const controls = [...document.querySelectorAll<HTMLElement>(CONTROLS)];
  const before = controls.map((control) => control.getAttribute("tabindex"));
  for (const control of controls) control.setAttribute("tabindex", "-1");
  return () => {
    controls.forEach((control, i) => {
      const index = before[i];
      if (index === null) control.removeAttribute("tabindex");
      else control.setAttribute("tabindex", index);
    });
  };
}
