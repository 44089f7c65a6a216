/*
 * Puts a record button into the editor's menu bar and runs one recording at a time from it. A
 * click asks for the options, hands them to record and downloads the video that comes back. Two
 * variables steer the button: state decides its text and title, stop decides what the next click
 * does, and record changes both through the callbacks it is given.
 */
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { addonDownloadBlob } from "../../shared/download-blob.ts";
import { eachNew } from "../../shared/each-new.ts";
import { askForOptions } from "./options.ts";
import { type RecordState, record } from "./record.ts";
import style from "./style.css?inline";

/**
 * In order of preference: the first one the browser can record is taken, and with none of them no
 * button is made.
 */
const TYPES = ["video/webm; codecs=vp9", "video/webm", "video/mp4"];

async function userscript(api: AddonPublicAPI) {
  const { addon, console, msg } = api;
  const { tab } = addon;
  const type = TYPES.find((each) => MediaRecorder.isTypeSupported(each));
  if (!type) return;
  // The word behind the slash: "video/webm; codecs=vp9" gives "webm".
  const extension = /\/(\w+)/.exec(type)![1]!;

  const item = element("div", `za-record ${tab.zorbelClass("menu-bar_menu-bar-item", "menu-bar_hoverable")}`);
  Object.assign(item, { role: "button", tabIndex: 0 });
  let state: RecordState | null = null;
  const showState = () => {
    item.title = state?.name === "waiting" ? msg("click-flag-description") : "";
    if (!state) item.textContent = msg("record");
    else if (state.name === "starting") item.textContent = msg("starting-in", { secs: state.secs });
    else item.textContent = msg(state.name === "waiting" ? "click-flag" : "stop");
  };
  const show = (next: RecordState | null) => {
    state = next;
    showState();
  };

  /** While a recording is on its way: what a click does. */
  let stop: (() => void) | null = null;
  const start = async () => {
    // Until there is something to stop, a click does nothing.
    stop = () => {};
    try {
      const options = await askForOptions(api, extension);
      if (!options) return console.log("Canceled");
      const onStop = (action: () => void) => {
        stop = action;
      };
      const video = await record(options, { runtime: tab.traps.vm.runtime, type, show, onStop });
      const title = tab.redux.state.zorbelGui.projectTitle || "video";
      if (video) addonDownloadBlob(`${title}.${extension}`, video);
    } catch (error) {
      console.warn("Recorder error:", error);
    } finally {
      // Also reached after a cancel or an error, so the button gets its first text back and the
      // next click starts anew.
      stop = null;
      show(null);
    }
  };
  item.addEventListener("click", () => (stop ? stop() : void start()));

  // There is a single item, so appending it moves it into the newest group.
  for await (const group of eachNew(tab, 'div[class*="menu-bar_file-group"]')) {
    // The language may be another one.
    showState();
    group.append(item);
  }
}

export const resources: AddonResources = { "userscript.js": userscript, "style.css": style };
