/*
 * Builds the dialog for a recording and turns its fields into the options that record takes. Each
 * helper makes a field together with its row; the rows become parts of the dialog, and the fields
 * are read by the callback handed to tab.ask.
 */
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI } from "../../api.ts";
import type { RecordOptions } from "./record.ts";

/** Null when the user gives up. */
export function askForOptions(
  { addon: { tab }, msg }: AddonPublicAPI,
  extension: string,
): Promise<RecordOptions | null> {
  // The limits guide the browser's field but do not hold back typed values. An emptied duration is
  // read as 0, which record raises to 1 second; a typed 9999 becomes 600 there.
  const numberField = (id: string, text: string, value: number, min: number) => {
    const field = element("input", tab.zorbelClass("prompt_variable-name-text-input"));
    Object.assign(field, { id, type: "number", value: String(value), min: String(min), max: "600" });
    return { field, row: element("p", "", element("label", "", text, field)) };
  };
  const box = (id: string, text: string, isChecked: boolean) => {
    const field = element("input", "");
    Object.assign(field, { id, type: "checkbox", checked: isChecked });
    const label = element("label", "", field, text);
    return { field, label, row: element("p", "mediaRecorderPopupOption", label) };
  };
  const secs = numberField("recordOptionSecondsInput", msg("record-duration"), 30, 1);
  const delay = numberField("recordOptionDelayInput", msg("start-delay"), 0, 0);
  const audio = box("recordOptionAudioInput", msg("record-audio"), true);
  audio.label.title = msg("record-audio-description");
  const mic = box("recordOptionMicInput", msg("record-mic"), false);
  const flag = box("recordOptionFlagInput", msg("record-after-flag"), true);
  const stop = box("recordOptionStopInput", msg("record-until-stop"), true);
  // The stop sign can end a recording only if that one waited for the flag. The box keeps its tick
  // while it is disabled, so the result asks for both, ticked and not disabled. The flag box
  // starts out ticked, which is why nothing has to be set before the first change.
  flag.field.addEventListener("change", () => {
    const isOff = !flag.field.checked;
    stop.field.disabled = isOff;
    stop.label.title = isOff ? msg("record-until-stop-disabled", { afterFlagOption: msg("record-after-flag") }) : "";
  });

  const description = element(
    "p",
    "recordOptionDescription",
    msg("record-description", { extension: `.${extension}` }),
  );
  return tab.ask(
    {
      title: msg("option-title"),
      className: "mediaRecorderPopup",
      ok: msg("start"),
      parts: [description, ...[secs, delay, audio, mic, flag, stop].map(({ row }) => row)],
    },
    () => ({
      secs: Number(secs.field.value),
      delay: Number(delay.field.value),
      audioEnabled: audio.field.checked,
      micEnabled: mic.field.checked,
      waitUntilFlag: flag.field.checked,
      useStopSign: stop.field.checked && !stop.field.disabled,
    }),
  );
}
