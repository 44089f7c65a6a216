/*
 * Joins a number field to a popover that holds the dial and the buttons for the rotation style.
 * Whether the popover is open is the one thing remembered here. Direction and style belong to the
 * owner: the dial and the field both report through onChangeDirection, and the new value comes
 * back as a prop to both of them.
 */
import { useState } from "react";
import { defineMessages, useIntl } from "react-intl";
import type { RotationStyle } from "#runtime/model/target.ts";
import { ToggleButtons } from "#widgets/buttons/toggle-buttons.tsx";
import { BufferedInput, Label } from "#widgets/fields/index.ts";
import { Popover } from "#widgets/floating/popover.tsx";
import { accentIcon, type ImageSource } from "#widgets/icons/index.ts";
import allAroundSvg from "./all-around.svg?raw";
import { Dial } from "./dial.tsx";
import styles from "./direction-picker.module.css";
import dontRotateSvg from "./dont-rotate.svg?raw";
import leftRightSvg from "./left-right.svg?raw";

/**
 * The last three keys are the values of RotationStyle themselves, so that messages[value] finds
 * the title of a button. Renaming one breaks that lookup.
 */
const messages = defineMessages({
  direction: {
    id: "gui.SpriteInfo.direction",
    defaultMessage: "Direction",
    description: "Label of the direction field",
  },
  "all around": {
    id: "gui.directionPicker.rotationStyles.allAround",
    defaultMessage: "All Around",
    description: "The sprite turns with its direction",
  },
  "left-right": {
    id: "gui.directionPicker.rotationStyles.leftRight",
    defaultMessage: "Left/Right",
    description: "The sprite only faces left or right",
  },
  "don't rotate": {
    id: "gui.directionPicker.rotationStyles.dontRotate",
    defaultMessage: "Do not rotate",
    description: "The sprite always looks the same way",
  },
});

/**
 * In the order of the buttons.
 */
const rotationStyles: { value: RotationStyle; icon: ImageSource }[] = [
  { value: "all around", icon: accentIcon(allAroundSvg) },
  { value: "left-right", icon: accentIcon(leftRightSvg) },
  { value: "don't rotate", icon: accentIcon(dontRotateSvg) },
];

interface Props {
  /**
   * If left out, the dial falls back to its own default of 90, while the field gets no value.
   */
  direction?: number;
  /**
   * Empties the field and keeps the popover shut, even if it was open.
   */
  disabled: boolean;
  labelAbove?: boolean;
  /**
   * If left out, none of the three buttons is selected.
   */
  rotationStyle?: RotationStyle;
  /**
   * Called during a drag on the dial as well as on submitting the field, so it can come many times
   * in a row.
   */
  onChangeDirection: (direction: number) => void;
  onChangeRotationStyle: (style: RotationStyle) => void;
}

/** The direction as a number, with a dial that opens while the field is used. */
export function DirectionPicker(props: Props) {
  const { direction, disabled, labelAbove, rotationStyle, onChangeDirection, onChangeRotationStyle } = props;
  const intl = useIntl();
  // Opened by focus or click and closed by an action outside. Being disabled hides the popover but
  // leaves this as it is.
  const [popoverOpen, setPopoverOpen] = useState(false);
  return (
    <Label above={labelAbove} secondary text={intl.formatMessage(messages.direction)}>
      <Popover
        aboveWindows
        body={
          <>
            <Dial direction={direction} onChange={onChangeDirection} />
            <ToggleButtons
              buttons={rotationStyles.map(({ value, icon }) => ({
                title: intl.formatMessage(messages[value]),
                icon,
                isSelected: value === rotationStyle,
                // Does not touch popoverOpen, so picking a style is not itself a reason to close.
                handleClick: () => onChangeRotationStyle(value),
              }))}
              className={styles.buttonRow}
            />
          </>
        }
        isOpen={popoverOpen && !disabled}
        preferPlace="top"
        onOuterAction={() => setPopoverOpen(false)}
      >
        <BufferedInput<number | string>
          disabled={disabled}
          small
          tabIndex={0}
          type="number"
          value={disabled ? "" : direction}
          // Escape has closed it, and the field still has the focus.
          onClick={() => setPopoverOpen(true)}
          onFocus={() => setPopoverOpen(true)}
          onSubmit={(value) => onChangeDirection(Number(value))}
        />
      </Popover>
    </Label>
  );
}
