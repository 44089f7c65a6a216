/*
 * Puts a debug button into the stage header while the editor is shown, and connects the debugger's
 * parts. The debug interface and the logs tab are made at once, because the added blocks and the
 * runtime logging write to that tab before there is any window. The window and the remaining tabs
 * wait until something calls open. After that setup, the script goes on in a loop that places the
 * button for new header rows.
 */
import bug from "lucide-static/icons/bug.svg?raw";
import { element } from "#runtime/util/element.ts";
import { greyIcon } from "#widgets/icons/index.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { sharedBlockColorStyles } from "../../shared/block-colors.ts";
import { eachNew } from "../../shared/each-new.ts";
import { addBlocks } from "./blocks.ts";
import { DebugInterface } from "./debug-interface.ts";
import { DebuggerWindow } from "./debugger-window.ts";
import { createLogsTab } from "./logs-tab.ts";
import { createPerformanceTab } from "./performance-tab.ts";
import { logRuntime } from "./runtime-logs.ts";
import style from "./style.css?inline";
import { createThreadsTab } from "./threads-tab.ts";
import { createVariablesTab } from "./variables-tab.ts";

async function userscript(api: AddonPublicAPI) {
  const { tab } = api.addon;

  const image = element("img", tab.zorbelClass("stage-header_stage-button-icon"));
  Object.assign(image, { src: greyIcon(bug), alt: api.msg("debug"), draggable: false });
  const content = element("div", tab.zorbelClass("button_content"), image);
  const button = element("span", tab.zorbelClass("button_outlined-button", "stage-header_stage-button"), content);
  Object.assign(button, { role: "button", tabIndex: 0, title: api.msg("debug") });
  const container = element("div", "za-debugger-container", button);

  const debug = new DebugInterface(api);
  // The logs tab reports both ways, true for something unseen and false once it is looked at, and
  // the class follows.
  const logs = createLogsTab(api, debug, (hasUnread) => content.classList.toggle("za-debugger-unread", hasUnread));

  // The window is made when it is wanted for the first time.
  let debuggerWindow: DebuggerWindow | null = null;
  const open = () => {
    // The right side runs only while the variable is null, so a later opening meets the same tabs
    // with their state.
    debuggerWindow ??= new DebuggerWindow(api, [
      logs,
      createThreadsTab(api, debug),
      createPerformanceTab(api),
      createVariablesTab(api),
    ]);
    debuggerWindow.open();
  };
  button.addEventListener("click", open);
  // A change of mode before the first opening has nothing to move, and the optional call then does
  // nothing.
  tab.redux.on(["zorbel-gui/mode/SET_PLAYER", "zorbel-gui/mode/SET_FULL_SCREEN"], () => debuggerWindow?.followMode());

  addBlocks(api, logs, open);
  logRuntime(api, logs);

  const rows = 'div[class*="stage-header_stage-size-row"], div[class*="stage-header_fullscreen-buttons-row"]';
  // Code placed after this loop would wait until eachNew ends, so all other setup has to come
  // before it.
  for await (const _ of eachNew(tab, rows, { alsoAfter: ["zorbel-gui/mode/SET_FULL_SCREEN"] })) {
    // One container serves for all rows. While it is out of the page, the button keeps its click
    // listener and its unread mark.
    if (tab.editorMode === "editor") tab.appendToSharedSpace({ space: "stageHeader", element: container, order: 0 });
    else container.remove();
  }
}

export const resources: AddonResources = {
  "userscript.js": userscript,
  "style.css": [sharedBlockColorStyles, ["debugger", style]],
};
