/*
 * Builds the dialog anew at each opening, while the editor in it and the checkbox are made once
 * and kept. `close` is also the sign that the dialog is open, and is null otherwise. Changed
 * mappings go from the editor through `store` into a comment of the project, but only while the
 * box is ticked. Resetting, clearing and loading a project redraw the fields and clear the box.
 */
import { GamepadLib } from "#runtime/stage/gamepad/gamepad-lib.ts";
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI } from "../../api.ts";
import { GamepadEditor } from "./gamepad-editor.ts";
import { removeGamepadComment, storeGamepadComment } from "./project-comment.ts";

/** On the body while the popup shows a controller. */
const HAS_CONTROLLER = "za-gamepad-has-controller";

/** Makes the dialog in which controllers are set up. What comes back opens it. */
export function createGamepadPopup({ addon: { tab }, console, msg }: AddonPublicAPI, lib: GamepadLib): () => void {
  const { vm } = tab.traps;
  let editor: GamepadEditor | null = null;
  let close: (() => void) | null = null;

  // What the user has chosen lasts from one opening to the next.
  const storeInProject = element("input", "");
  storeInProject.type = "checkbox";
  const store = () => {
    if (!storeInProject.checked) return;
    const settings = editor?.export();
    if (settings) storeGamepadComment(vm, msg("config-header"), settings);
    else console.warn("Could not export gamepad settings");
  };
  // Fires for what the user does, not when `showNewMappings` clears the box from code. A stored
  // comment therefore outlives a reset until the user removes it.
  storeInProject.addEventListener("change", () => {
    if (storeInProject.checked) store();
    else removeGamepadComment(vm);
  });

  const showNewMappings = () => {
    editor?.updateAllContent();
    storeInProject.checked = false;
  };
  // Nobody has asked yet to store anything in this one.
  vm.runtime.on("PROJECT_LOADED", showNewMappings);

  const resetButton = (text: string, act: () => void) => {
    const button = element("button", "za-gamepad-reset-button", text);
    button.addEventListener("click", () => {
      // The controls change first, because the fields are then redrawn from them.
      act();
      showNewMappings();
    });
    return button;
  };
  const handleGamepadChange = () => {
    // The editor can report a controller while the dialog is closed, and then the class must stay
    // off. Once `close` is set the editor exists, so the `!` holds.
    document.body.classList.toggle(HAS_CONTROLLER, close !== null && editor!.hasControllerSelected());
    store();
  };
  const openEditor = () => {
    if (!editor) {
      editor = new GamepadEditor(lib, msg);
      editor.addEventListener("mapping-changed", store);
      editor.addEventListener("gamepad-changed", handleGamepadChange);
    }
    return editor.generateEditor();
  };

  const open = () => {
    if (close) return;
    const { backdrop, closeButton, container, content, remove } = tab.createModal(msg("settings"), { isOpen: true });
    backdrop.classList.add("za-gamepad-popup-outer");
    container.classList.add("za-gamepad-popup");
    content.classList.add("za-gamepad-popup-content");
    if (GamepadLib.browserHasBrokenGamepadAPI()) {
      content.append(element("div", "za-gamepad-browser-support-warning", msg("browser-support")));
    }
    content.append(
      openEditor(),
      element(
        "div",
        "za-gamepad-extra-options",
        resetButton(msg("reset"), () => lib.resetControls()),
        resetButton(msg("clear"), () => lib.clearControls()),
        element("label", "za-gamepad-store-settings", storeInProject, msg("store-in-project")),
      ),
    );

    const listening = new AbortController();
    const { signal } = listening;
    close = () => {
      close = null;
      listening.abort();
      editor!.hide();
      document.body.classList.remove(HAS_CONTROLLER);
      remove();
    };
    // Has to come after `close` is set. Before that the dialog counts as closed, and the body
    // would not get its class.
    handleGamepadChange();
    editor!.focus();
    closeButton.addEventListener("click", close);
    // A press that began inside does not mean to close it.
    let pressed: EventTarget | null = null;
    backdrop.addEventListener("mousedown", ({ target }) => {
      pressed = target;
    });
    // If a press begins in a field and ends on the backdrop, the browser may report the click on
    // the backdrop. `pressed` is then the field, and the dialog stays.
    backdrop.addEventListener("click", () => pressed === backdrop && close?.());
    const handleEscape = (event: KeyboardEvent) => {
      if (event.key !== "Escape") return;
      // Before the page: the stage behind may be in full screen.
      const isForField = event.target instanceof Element && event.target.closest("[data-accepting-input]");
      // The selector asks for the attribute and not its value. A field keeps it as "false" after a
      // capture, so Escape in such a field is left to the field.
      if (isForField) return;
      event.preventDefault();
      event.stopPropagation();
      close?.();
    };
    document.addEventListener("keydown", handleEscape, { capture: true, signal });
  };

  // There is nothing to do on enabling. On disabling, an open dialog is closed.
  tab.whileEnabled(() => () => close?.());
  return open;
}
