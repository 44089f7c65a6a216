/*
 * Edits one colour, or either colour of a gradient, with four sliders, two hex fields, a swatch
 * for no colour and an eye dropper. Sliders and readouts go through handleChannel to the channels
 * that usePickerColor holds, and that hook is handed onChangeColor to pass the result on. The hex
 * fields and the eye dropper skip the channels and call onChangeColor themselves. The parent owns
 * the colours, so a change is seen here once it comes back as a prop. Code outside React reaches
 * the same paths through the object sent with paintHooks.colourPickerOpened, which reads the
 * newest values from a ref.
 */
import { useEffect, useRef } from "react";
import { defineMessages, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { leaveField } from "#widgets/fields/leave-field.ts";
import { ThemedImage } from "#widgets/icons/themed-image.tsx";
import { type ColorValue, MIXED } from "../../colors/color-value.ts";
import { normalizeHexColor, type PickerColor } from "../../colors/convert.ts";
import { type OpenedColourPicker, paintHooks } from "../../hooks.ts";
import { eyeDropperIcon, gradientIcons, mixedIcon, noColorIcon } from "../../icons/color-icons.ts";
import { editIcons } from "../../icons/edit-icons.ts";
import paper from "../../paper.ts";
import { useSession } from "../../session/session.ts";
import { activateEyeDropper, changeColorIndex } from "../../store/colors.ts";
import { type GradientType, GradientTypes, type Mode } from "../../store/enums.ts";
import { usePaint } from "../../store/use-paint.ts";
import { LabeledIconButton } from "../widgets/labeled-icon-button.tsx";
import { BufferedPaintInput, PaintInput } from "../widgets/paint-input.tsx";
import { channelBackground, pickerChannels } from "./backgrounds.ts";
import styles from "./color-picker.module.css";
import { ColorReadout } from "./color-readout.tsx";
import { Slider } from "./slider.tsx";
import { usePickerColor } from "./use-picker-color.ts";

/**
 * ColorPicker looks these labels up by the names in pickerChannels, so the keys for the four
 * sliders have to match those names exactly.
 */
const messages = defineMessages({
  hue: { id: "paint.paintEditor.hue", defaultMessage: "Color", description: "Label of the slider for the hue" },
  saturation: {
    id: "paint.paintEditor.saturation",
    defaultMessage: "Saturation",
    description: "Label of the slider for the strength of the colour",
  },
  brightness: {
    id: "paint.paintEditor.brightness",
    defaultMessage: "Brightness",
    description: "Label of the slider for the brightness of the colour",
  },
  alpha: { id: "pq.paint.alpha", defaultMessage: "Opacity", description: "Label of the slider for the opacity" },
  swap: { id: "paint.colorPicker.swap", defaultMessage: "Swap", description: "Exchanges the colours of a gradient" },
});

/** Tools that always draw with a colour. */
const modesWithColor: readonly Mode[] = ["BIT_LINE", "BIT_RECT", "BIT_OVAL", "BIT_TEXT"];

interface Props {
  /**
   * Handed on with paintHooks.colourPickerOpened. A new value sends that announcement again.
   */
  channel: OpenedColourPicker["channel"];
  /**
   * Null means no colour and MIXED stands for several different ones. Neither can be painted, so
   * the swatches show both as white with an icon on top.
   */
  color: ColorValue;
  color2: ColorValue;
  /** Which of the two is edited. */
  colorIndex: number;
  gradientType: GradientType;
  /**
   * Hides only the gradient rows. The choice between color and color2 still follows colorIndex.
   */
  shouldShowGradientTools: boolean;
  /**
   * Gets the new colour without an index, so the parent has to know which of the two is being
   * edited.
   */
  onChangeColor(color: ColorValue): void;
  onChangeGradientType(type: GradientType): void;
  onSwap(): void;
}

/** The kinds of gradient, and the two colours of the one that is there. */
function GradientTools({ color, color2, colorIndex, gradientType, onChangeGradientType, onSwap }: Props) {
  const { dispatch } = useSession();
  const { formatMessage } = useIntl();
  // Draws one end of the gradient, index 0 for color and 1 for color2. A click only dispatches the
  // index. The sliders switch over when the parent passes the new colorIndex down.
  const swatch = (index: number, own: ColorValue) => (
    <div
      className={classNames(
        styles.clickable,
        styles.swatch,
        styles.largeSwatch,
        colorIndex === index && styles.activeSwatch,
      )}
      onClick={() => dispatch(changeColorIndex(index))}
      role="button"
      style={{ background: own === null || own === MIXED ? "white" : own }}
      tabIndex={0}
    >
      {own === null && <img alt="" className={styles.largeSwatchIcon} draggable={false} src={noColorIcon} />}
      {own === MIXED && <img alt="" className={styles.largeSwatchIcon} draggable={false} src={mixedIcon} />}
    </div>
  );
  // The row of kinds is there for every type, so that a solid colour can be turned into a
  // gradient. The two swatches and the swap button need a second colour and are left out for
  // SOLID.
  return (
    <div>
      <div className={styles.gradientPickerRow}>
        {Object.values(GradientTypes).map((type) => (
          <ThemedImage
            className={classNames(styles.clickable, type !== gradientType && styles.inactiveGradient)}
            draggable={false}
            height={20}
            key={type}
            onClick={() => onChangeGradientType(type)}
            role="button"
            src={gradientIcons[type]}
            tabIndex={0}
            width={20}
          />
        ))}
      </div>
      <div className={styles.divider} />
      {gradientType !== "SOLID" && (
        <div className={classNames(styles.gradientPickerRow, styles.gradientSwatchesRow)}>
          {swatch(0, color)}
          <LabeledIconButton
            className={styles.swapButton}
            imgSrc={editIcons.swap}
            onClick={onSwap}
            title={formatMessage(messages.swap)}
          />
          {swatch(1, color2)}
        </div>
      )}
    </div>
  );
}

/** Edits one colour. What it changes is applied at once. */
export function ColorPicker(props: Props) {
  const { channel, color, color2, colorIndex, shouldShowGradientTools, onChangeColor } = props;
  const { dispatch } = useSession();
  const { formatMessage } = useIntl();
  const rtl = usePaint((paint) => paint.layout.rtl);
  // Decides whether the swatch for no colour is offered. It is left out for the modes in
  // modesWithColor.
  const mode = usePaint((paint) => paint.mode);
  const isEyeDropping = usePaint((paint) => paint.color.eyeDropper.active);
  const edited = colorIndex === 0 ? color : color2;
  // Hue, saturation, brightness and alpha, in that order. The first three run from 0 to 100 and
  // alpha from 0 to 1. They are kept apart from the colour itself because a colour can't hold them
  // all: grey has no hue, and null has nothing.
  const [channels, changeChannels] = usePickerColor(edited, colorIndex, onChangeColor);
  // The native colour input takes only # and six digits, so it gets the first seven characters of
  // this: #ff000080 would be cut to #ff0000. The text field shows the whole string.
  const hexColor = normalizeHexColor(edited ?? "");

  /** Whoever looks for a colour wants to see it. */
  const changeColor = ([hue, saturation, brightness, alpha]: PickerColor) =>
    changeChannels([hue, saturation, brightness, alpha || 1]);
  // Takes slider values from 0 to 100. Hue, saturation and brightness go through changeColor,
  // which turns an alpha of 0 into 1: with no colour chosen, moving the hue to 33 gives an opaque
  // colour at hue 33.
  const handleChannel = (changed: number, value: number) => {
    // Builds a new array, because the effect that tells the followers compares channels by
    // identity and would miss an edit in place.
    const next = channels.map((own, i) => (i === changed ? value : own)) as PickerColor;
    // Opacity is scaled back, so 40 becomes 0.4. It must not pass through changeColor, where an
    // alpha of 0 would jump to 1 and the slider could never reach its lower end.
    if (changed === 3) changeChannels([next[0], next[1], next[2], value / 100]);
    else changeColor(next);
  };
  /** The other sliders keep what was chosen, for whoever wants the colour back. */
  const removeColor = () => changeChannels([channels[0], channels[1], channels[2], 0]);
  // Typed and native input set the colour directly. The sliders then follow from the colour that
  // returns through the props.
  const handleHexColor = (text: string) => onChangeColor(normalizeHexColor(text));

  // Callbacks that outlive a render read from here: those sent to paintHooks and the one given to
  // the eye dropper. With plain closures they would keep the colour and handlers of the render in
  // which they were made.
  const latest = useRef({ channels, edited, changeColor, onChangeColor });
  latest.current = { channels, edited, changeColor, onChangeColor };
  const root = useRef<HTMLDivElement>(null);
  // Listeners added through followSliders. A ref is enough, as nothing that is rendered depends on
  // them.
  const followers = useRef<((sliders: PickerColor) => void)[]>([]);
  // On mount this runs before the effect below, while the list is still empty. That is why
  // followSliders also calls a new listener itself.
  useEffect(() => {
    for (const follow of followers.current) follow(channels);
  }, [channels]);
  // Effects run after the elements are attached, so root.current is set here. Only channel is a
  // dependency. With the colour in the list, each slider step would announce the picker as opened
  // again.
  useEffect(() => {
    paintHooks.colourPickerOpened.send({
      element: root.current!,
      channel,
      // Returns the colour prop as it stands, which can be null or MIXED.
      getColour: () => latest.current.edited,
      setColour: (colour) => latest.current.onChangeColor(colour),
      // Goes through changeColor, so sliders that are set from outside with an alpha of 0 also
      // give a visible colour.
      setSliders: (sliders) => latest.current.changeColor(sliders),
      followSliders(listener) {
        followers.current.push(listener);
        // Gives the listener its starting values at once, without waiting for the next change.
        listener(latest.current.channels);
      },
    });
  }, [channel]);

  // The capture phase runs leaveField before the pressed slider or swatch handles the event. A
  // colour that is still being typed is therefore applied first, and the press works on top of it.
  return (
    <div dir={rtl ? "rtl" : "ltr"} onPointerDownCapture={leaveField} ref={root}>
      {shouldShowGradientTools && <GradientTools {...props} />}
      {pickerChannels.map((name, i) => {
        const label = formatMessage(messages[name]);
        // Slider and readout both count from 0 to 100, so an alpha of 0.4 is shown as 40.
        // handleChannel divides it again.
        const value = name === "alpha" ? channels[i] * 100 : channels[i];
        const handleChange = (changed: number) => handleChannel(i, changed);
        return (
          <div key={name}>
            <div className={styles.rowHeader}>
              <span className={styles.labelName}>{label}</span>
              <ColorReadout label={label} onChange={handleChange} value={value} />
            </div>
            <Slider
              background={channelBackground(name, channels)}
              lastSlider={name === "alpha"}
              onChange={handleChange}
              value={value}
            />
          </div>
        );
      })}
      <div className={styles.pickerRow}>
        <PaintInput
          className={styles.pickerColor}
          onChange={({ target }) => handleHexColor(target.value)}
          type="color"
          value={hexColor.slice(0, 7)}
        />
        <BufferedPaintInput
          className={styles.pickerText}
          onSubmit={handleHexColor}
          placeholder="#123abc"
          type="text"
          value={hexColor}
        />
      </div>
      <div className={styles.swatchRow}>
        <div className={styles.swatches}>
          {!modesWithColor.includes(mode) && (
            <div
              className={classNames(styles.clickable, styles.swatch, edited === null && styles.activeSwatch)}
              onClick={removeColor}
              role="button"
              tabIndex={0}
            >
              <img alt="" className={styles.swatchIcon} draggable={false} src={noColorIcon} />
            </div>
          )}
        </div>
        <div className={styles.swatches}>
          <div
            className={classNames(styles.clickable, styles.swatch, isEyeDropping && styles.activeSwatch)}
            onClick={() => dispatch(activateEyeDropper(paper.tool, (picked) => latest.current.onChangeColor(picked)))}
            role="button"
            tabIndex={0}
          >
            <img
              alt=""
              className={classNames(styles.swatchIcon, styles.pickerIcon)}
              draggable={false}
              src={eyeDropperIcon}
            />
          </div>
        </div>
      </div>
    </div>
  );
}
