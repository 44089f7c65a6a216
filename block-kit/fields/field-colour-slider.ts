/*
 * Edits a colour as hue, saturation and brightness while storing it as one hex string. Opening the
 * editor reads the value into `hsv`, builds a track for each channel and paints them. A drag
 * changes `hsv` first, then the value derived from it, then the picture. A colour set from
 * elsewhere takes the opposite way, from the value back into `hsv`. The `sliders` map is filled
 * only while the popup is open and so also tells whether there is anything to repaint.
 */
import * as Blockly from "blockly/core";
import tinycolor from "tinycolor2";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { Colours } from "../colours.ts";
import { kit } from "../kit.ts";
import { html, onDrag, openPopup } from "./popup.ts";

declare module "../kit.ts" {
  interface Kit {
    FieldColourSlider: typeof FieldColourSlider;
  }
}

type Channel = "hue" | "saturation" | "brightness";
const channels: Readonly<Record<Channel, { label: string; most: number }>> = {
  hue: { label: "COLOUR_HUE_LABEL", most: 360 },
  saturation: { label: "COLOUR_SATURATION_LABEL", most: 1 },
  brightness: { label: "COLOUR_BRIGHTNESS_LABEL", most: 1 },
};

interface Slider {
  readout: HTMLElement;
  track: HTMLElement;
  handle: HTMLElement;
}

/** A colour, chosen with three sliders or picked from the stage. */
export class FieldColourSlider extends Blockly.Field {
  /** Set by the blocks container: calls back with "#rrggbb", or with nothing when the user gave up. */
  static activateEyedropper_?: (callback: (colour?: string) => void) => void;

  override SERIALIZABLE = true;
  declare argType_: readonly string[];
  /** Kept beside the value, since grey has no hue and black no saturation of its own. */
  private hsv = { hue: 0, saturation: 1, brightness: 1 };
  private sliders = new Map<Channel, Slider>();

  constructor(value = "#ff5c8a") {
    super(Blockly.Field.SKIP_SETUP);
    // The starting value is stored directly, without passing `doClassValidation_`.
    this.value_ = value;
  }

  /** Takes "#rrggbb" only. */
  protected override doClassValidation_(value?: unknown): string | null {
    return /^#[\da-f]{6}$/i.test(String(value)) ? String(value).toLowerCase() : null;
  }

  protected override initView(): void {
    this.clickTarget_ = (this.getSourceBlock() as BlockSvg).getSvgRoot();
    this.fieldGroup_?.classList.add("blocklyField", "blocklyColourField");
  }

  protected override getText_(): string {
    return String(this.getValue());
  }

  /** The whole shadow block shows the colour. */
  override applyColour(): void {
    const block = this.getSourceBlock() as BlockSvg;
    const { svgPath } = block.pathObject;
    svgPath.setAttribute("fill", String(this.getValue()));
    svgPath.setAttribute("stroke", Colours.colourPickerStroke);
  }

  protected override render_(): void {
    this.size_ = new Blockly.utils.Size(kit.BlockSvg.FIELD_WIDTH / 2, 16);
    this.applyColour();
  }

  /** Whoever else sets a colour while the sliders are open moves them. */
  protected override doValueUpdate_(value: string): void {
    super.doValueUpdate_(value);
    // A drag has already put its numbers into `hsv`, so its own colour matches and is not read
    // back. Reading it back would lose what the hex string cannot hold: hue 360 gives "#ff0000",
    // which reads as hue 0, and the handle would jump to the other end.
    if (this.sliders.size === 0 || value === this.colourOf(this.hsv)) return;
    this.readColour();
    this.paintSliders();
  }

  private readColour(): void {
    const { h, s, v } = tinycolor(String(this.getValue())).toHsv();
    // A channel the colour cannot tell keeps its last position. For "#000000" both hue and
    // saturation stay, for "#808080" only the hue does, so making the colour brighter or stronger
    // again brings back the old tint.
    this.hsv = { hue: s ? h : this.hsv.hue, saturation: v ? s : this.hsv.saturation, brightness: v };
  }

  override showEditor_(): void {
    this.readColour();
    const rows = (Object.keys(channels) as Channel[]).map((channel) => this.makeSlider(channel));
    const dropper = html("button", "zorbelEyedropper");
    dropper.addEventListener("click", () => {
      kit.DropDownDiv.hideWithoutAnimation();
      // Giving up calls back without a colour, and the value stays as it was.
      kit.FieldColourSlider.activateEyedropper_?.((colour) => colour && this.setValue(colour));
    });
    openPopup(this, html("div", "blocklyColourSliders", ...rows, dropper), true, () => this.sliders.clear());
    // Painting needs the map that `makeSlider` has filled, so it comes last.
    this.paintSliders();
  }

  private makeSlider(channel: Channel): HTMLElement {
    const readout = html("span", "blocklyColourReadout");
    const handle = html("div", "blocklyColourHandle");
    const track = html("div", "blocklyColourTrack", handle);
    this.sliders.set(channel, { readout, track, handle });
    const change = this.sliderCallbackFactory_(channel);
    onDrag(track, ({ clientX }) => {
      const { left, width } = track.getBoundingClientRect();
      // The share of the track is held between 0 and 1, as a drag may leave it. On a hue track 200
      // wide, a pointer 50 from the left gives 0.25 and so hue 90.
      change(Math.min(1, Math.max(0, (clientX - left) / width)) * channels[channel].most);
    });
    const label = html("div", "blocklyColourLabel", Blockly.Msg[channels[channel].label], readout);
    return html("div", "blocklyColourRow", label, track);
  }

  /** What a slider calls with its new position. */
  sliderCallbackFactory_(channel: Channel): (value: number) => void {
    return (value) => {
      // This must come before `setValue`, because `doValueUpdate_` compares the new colour with
      // `hsv`.
      this.hsv[channel] = value;
      this.setValue(this.colourOf(this.hsv));
      this.paintSliders();
    };
  }

  private colourOf({ hue, saturation, brightness }: Record<Channel, number>): string {
    // The hue stays just short of the full turn, while `hsv` itself may hold 360.
    return tinycolor({ h: Math.min(hue, 359.9), s: saturation, v: brightness }).toHexString();
  }

  private paintSliders(): void {
    for (const [channel, { readout, track, handle }] of this.sliders) {
      const part = this.hsv[channel] / channels[channel].most;
      readout.textContent = String(Math.round(part * 100));
      handle.style.left = `${part * 100}%`;
      // Each track shows what its channel would do to the present colour, so a change of one
      // repaints all three. Hue needs the stops between its ends, here one every 30 degrees,
      // because both ends are the same red.
      const stops = Array.from({ length: 13 }, (_, i) =>
        this.colourOf({ ...this.hsv, [channel]: (i / 12) * channels[channel].most }),
      );
      track.style.background = `linear-gradient(to right, ${stops.join(", ")})`;
    }
  }
}
FieldColourSlider.prototype.argType_ = ["colour"];
