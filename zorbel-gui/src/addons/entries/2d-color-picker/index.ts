/*
 * Puts a square for saturation and brightness in place of their two sliders whenever a colour
 * picker opens. `followSliders` delivers the picker's values into `sliders`, from which the
 * handle, the readout and the square's hue are drawn. A drag only previews its shade, and the
 * picker learns of it through `setSliders` on release.
 */
import { type PickerColor, pickerHsvToHex } from "#paint-editor/colors/convert.ts";
import { type OpenedColourPicker, paintHooks } from "#paint-editor/hooks.ts";
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import style from "./style.css?inline";

const [SIZE, HANDLE_RADIUS] = [150, 8];
/**
 * The swatch of the button whose picker is open.
 */
const SWATCH = '[aria-expanded="true"] > [class^="color-button_color-button-swatch_"]';

/** Saturation and brightness, from 0 to 100. */
type Shade = [saturation: number, brightness: number];

function userscript({ addon: { tab }, msg }: AddonPublicAPI): void {
  const makeSquare = (picker: OpenedColourPicker): HTMLElement[] => {
    // The values last reported by the picker: hue, saturation, brightness and a fourth that is
    // handed back unchanged. A preview does not alter them.
    let sliders: PickerColor;
    const handle = element("div", tab.zorbelClass("slider_handle", { others: "za-2dcolor-picker-handle" }));
    const square = element("div", "za-2dcolor-picker", handle);
    const readoutClass = tab.zorbelClass("color-picker_label-readout", { others: "za-2dcolor-label-val" });
    const readout = element("span", readoutClass);
    const name = element("span", tab.zorbelClass("color-picker_label-name", { others: "za-2dcolor-label-name" }));
    name.textContent = msg("shade");
    const header = tab.zorbelClass("color-picker_row-header", { others: "za-2dcolor-label" });

    const show = ([saturation, brightness]: Shade): void => {
      // The radius is taken off so that the handle's middle marks the shade: saturation 50 gives
      // 75 - 8 = 67px.
      handle.style.left = `${(saturation / 100) * SIZE - HANDLE_RADIUS}px`;
      handle.style.top = `${(1 - brightness / 100) * SIZE - HANDLE_RADIUS}px`;
      handle.style.backgroundColor = pickerHsvToHex(sliders[0], saturation, brightness);
      readout.textContent = `${Math.round(saturation)}, ${Math.round(brightness)}`;
    };
    const showSliders = () => show([sliders[1], sliders[2]]);
    picker.followSliders((moved) => {
      sliders = moved;
      square.style.backgroundColor = pickerHsvToHex(moved[0], 100, 100);
      showSliders();
    });

    const shadeAt = ({ clientX, clientY }: PointerEvent): Shade => {
      const { left, top, width, height } = square.getBoundingClientRect();
      const percent = (share: number) => 100 * Math.max(0, Math.min(1, share));
      // Divided by the measured size and not by `SIZE`, so it also holds when the page is scaled.
      // Brightness grows upwards while `clientY` grows downwards.
      return [percent((clientX - left) / width), 100 - percent((clientY - top) / height)];
    };
    square.addEventListener("pointerdown", (press) => {
      if (press.button !== 0 || !press.isPrimary) return;
      press.preventDefault();
      // The shade before the press, from which Shift measures during the whole drag.
      const [, saturation, brightness] = sliders;
      // The button's colour goes along; a gradient would have to be drawn.
      const swatch = document.querySelector<HTMLElement>(SWATCH);
      const background = swatch?.style.background ?? "";
      const isSolid = !background.includes("gradient");
      const preview = (shade: Shade): void => {
        show(shade);
        if (swatch && isSolid) swatch.style.background = pickerHsvToHex(sliders[0], ...shade);
      };
      /** With Shift along the axis on which the pointer is farther from where the colour was. */
      const follow = (event: PointerEvent): Shade => {
        const shade = shadeAt(event);
        if (!event.shiftKey) return shade;
        // At equal distances the saturation stays and the brightness follows.
        const isAcross = Math.abs(shade[0] - saturation) > Math.abs(shade[1] - brightness);
        return isAcross ? [shade[0], brightness] : [saturation, shade[1]];
      };

      preview(shadeAt(press));
      // One abort takes all three listeners away. They are on `window` because a drag may leave
      // the square.
      const gesture = new AbortController();
      const { signal } = gesture;
      const isOther = ({ pointerId }: PointerEvent) => pointerId !== press.pointerId;
      window.addEventListener("pointermove", (event) => isOther(event) || preview(follow(event)), { signal });
      const end = (event: PointerEvent): void => {
        if (isOther(event)) return;
        gesture.abort();
        // Put back before `setSliders`, so that the old background cannot cover a newly chosen
        // colour. After a cancelled drag this also undoes the preview.
        if (swatch) swatch.style.background = background;
        // The picker can be closed by a key in the meantime: then nothing was chosen.
        if (event.type === "pointerup" && square.isConnected)
          picker.setSliders([sliders[0], ...follow(event), sliders[3]]);
        else showSliders();
      };
      window.addEventListener("pointerup", end, { signal });
      window.addEventListener("pointercancel", end, { signal });
    });
    return [element("div", header, name, readout), square];
  };

  paintHooks.colourPickerOpened.on("2d-color-picker", (picker) => {
    const headers = picker.element.querySelectorAll('[class^="color-picker_row-header_"]');
    // Relies on the first three rows being hue, saturation and brightness, in this order.
    const [hue, saturation, brightness] = [...headers].map((header) => header.parentElement!);
    // Hidden and not removed, so the picker's own elements stay in place.
    saturation!.hidden = brightness!.hidden = true;
    hue!.after(...makeSquare(picker));
  });
}

export const resources: AddonResources = { "userscript.js": userscript, "style.css": style };
