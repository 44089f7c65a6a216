/*
 * Shows the project's question and sends back what the player types. A QUESTION event with text
 * opens and empties the field; null closes it without an answer.
 */
import { element } from "../util/element.ts";
import type { VirtualMachine } from "../vm.ts";

/** The field in which the player answers the project. */
export function questionBox(vm: VirtualMachine): HTMLElement {
  const label = element("div", "sc-question-text");
  const input = element("input", "sc-question-input");
  const button = element("button", "sc-question-button", "✓");
  const box = element("div", "sc-question", label, element("div", "sc-question-row", input, button));
  const answer = () => {
    // Hidden first, since a listener of ANSWER may ask the next question at once and reopen the
    // box.
    box.hidden = true;
    vm.runtime.emit("ANSWER", input.value);
  };
  input.autocomplete = "off";
  input.onkeydown = ({ isComposing, key }) => {
    // An Enter that ends an input method's composition is no answer.
    if (key === "Enter" && !isComposing) answer();
  };
  button.onclick = answer;
  button.ariaLabel = "Answer";
  box.hidden = true;
  vm.runtime.on("QUESTION", (text) => {
    box.hidden = text === null;
    if (text === null) return;
    label.textContent = text;
    label.hidden = text === "";
    label.scrollTop = 0;
    input.value = "";
    input.focus({ preventScroll: true });
  });
  return box;
}
