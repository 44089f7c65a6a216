/*
 * Shows and edits the name, place, visibility, size and direction of one sprite, in a short layout
 * for a small stage and a full one otherwise. Values come in as props and edits go out through
 * callbacks, with the text of number fields turned into numbers on the way. The fields are built
 * first as pieces, and the layouts then place them, so both share the same name and axis fields.
 * When disabled, the fields are empty and neither visibility button is selected.
 */
import eyeSvg from "lucide-static/icons/eye.svg?raw";
import eyeOffSvg from "lucide-static/icons/eye-off.svg?raw";
import xSvg from "lucide-static/icons/move-horizontal.svg?raw";
import ySvg from "lucide-static/icons/move-vertical.svg?raw";
import { memo } from "react";
import { defineMessages, useIntl } from "react-intl";
import type { RotationStyle } from "#runtime/model/target.ts";
import { ToggleButtons } from "#widgets/buttons/toggle-buttons.tsx";
import { classNames } from "#widgets/class-names.ts";
import { BufferedInput, Label } from "#widgets/fields/index.ts";
import { accentIcon, greyIcon } from "#widgets/icons/index.ts";
import { Box } from "#widgets/layout/box.tsx";
import type { StageDisplaySize } from "../../../lib/layout-constants.ts";
import { useEditorState } from "../../../lib/store-hooks.ts";
import { DirectionPicker } from "../direction-picker/direction-picker.tsx";
import styles from "./sprite-info.module.css";
import { wideLabelLocales } from "./wide-label-locales.ts";

/**
 * The keys x and y are also the names of the props and icons, so one axis name finds all three.
 */
const messages = defineMessages({
  sprite: { id: "gui.SpriteInfo.sprite", defaultMessage: "Sprite", description: "Label of the name field" },
  name: {
    id: "gui.SpriteInfo.spritePlaceholder",
    defaultMessage: "Name",
    description: "Shown in the empty name field",
  },
  x: { id: "gui.SpriteInfo.x", defaultMessage: "x", description: "Label of the field, as blocks call it" },
  y: { id: "gui.SpriteInfo.y", defaultMessage: "y", description: "Label of the field, as blocks call it" },
  show: { id: "gui.SpriteInfo.show", defaultMessage: "Show", description: "Label of the buttons that show and hide" },
  size: { id: "gui.SpriteInfo.size", defaultMessage: "Size", description: "Label of the size field" },
  showSprite: {
    id: "gui.SpriteInfo.showSpriteAction",
    defaultMessage: "Show sprite",
    description: "Title of a button",
  },
  hideSprite: {
    id: "gui.SpriteInfo.hideSpriteAction",
    defaultMessage: "Hide sprite",
    description: "Title of a button",
  },
});

/**
 * The axis pictures are grey because they are mere signs beside the fields, while the eyes are on
 * buttons.
 */
const icons = { show: accentIcon(eyeSvg), hide: accentIcon(eyeOffSvg), x: greyIcon(xSvg), y: greyIcon(ySvg) };

/** What the panel shows of a sprite. Numbers are whole, so that what cannot be seen draws nothing anew. */
interface ShownSprite {
  /**
   * Serves as the React key of the fields and of the direction picker: a new id replaces them,
   * along with any open popover.
   */
  id: string;
  name: string;
  x: number;
  y: number;
  size: number;
  direction: number;
  /**
   * Exactly one of the two buttons is selected while a sprite is shown. A missing value counts as
   * hidden.
   */
  visible: boolean;
  rotationStyle: RotationStyle;
}

/**
 * The sprite's values are optional because there may be no sprite to take them from. As the
 * component is wrapped in memo, the callbacks should keep their identity between renders: a new
 * function each time would make the panel draw again although nothing in it has changed.
 */
interface Props extends Partial<ShownSprite> {
  /** No sprite is selected. */
  disabled: boolean;
  /**
   * Small gives the short layout. Large and full add the axis icons and the label of the
   * visibility buttons. Any other size gets the full layout without these extras.
   */
  stageSize: StageDisplaySize;
  onChangeDirection: (direction: number) => void;
  onChangeName: (name: string) => void;
  onChangeRotationStyle: (style: RotationStyle) => void;
  onChangeSize: (size: number) => void;
  onChangeVisibility: (visible: boolean) => void;
  onChangeX: (x: number) => void;
  onChangeY: (y: number) => void;
}

/** Name, place and looks of the selected sprite. */
export const SpriteInfo = memo(function SpriteInfo(props: Props) {
  const { disabled, id, name, stageSize, visible, onChangeVisibility } = props;
  const intl = useIntl();
  // Asks for a yes or no and not for the locale itself, so a switch between two locales of the
  // same kind gives the same answer.
  const isWide = useEditorState((state) => wideLabelLocales.includes(state.locales.locale));
  const isSmall = stageSize === "small";
  // Has no effect on the short layout's choice of fields, as a size cannot be small and roomy at
  // once.
  const isRoomy = stageSize === "large" || stageSize === "full";

  // Each sprite has fields of its own: what is being typed for one must not go to another that is selected meanwhile.
  const numberField = (field: "x" | "y" | "size", placeholder: string, onSubmit: (value: number) => void) => (
    <BufferedInput<number | string>
      disabled={disabled}
      key={id}
      placeholder={placeholder}
      small
      tabIndex={0}
      type="number"
      value={disabled ? "" : props[field]}
      onSubmit={(value) => onSubmit(Number(value))}
    />
  );
  // Not made by numberField, since its text goes to onChangeName as it is, without Number.
  const nameField = (
    <BufferedInput
      className={styles.spriteInput}
      disabled={disabled}
      key={id}
      placeholder={intl.formatMessage(messages.name)}
      tabIndex={0}
      type="text"
      value={disabled ? "" : name}
      onSubmit={props.onChangeName}
    />
  );
  const axisField = (axis: "x" | "y") => {
    // Hides the sprite's name of the outer function: here it is the axis, used as both label and
    // placeholder.
    const name = intl.formatMessage(messages[axis]);
    return <Label text={name}>{numberField(axis, name, axis === "x" ? props.onChangeX : props.onChangeY)}</Label>;
  };
  // An array of two groups, x before y, which both layouts insert as it stands. The keys are
  // needed because it is a list.
  const place = (["x", "y"] as const).map((axis) => (
    <div className={styles.group} key={axis}>
      {isRoomy && (
        <div className={styles.iconWrapper}>
          <img alt="" className={styles.icon} draggable={false} src={icons[axis]} />
        </div>
      )}
      {axisField(axis)}
    </div>
  ));

  // Leaves before the full layout: a small stage shows just the name and the place, so visibility,
  // size and direction cannot be edited there.
  if (isSmall) {
    return (
      <Box className={classNames(styles.spriteInfo, styles.isSmall)}>
        <div className={styles.row}>{nameField}</div>
        <div className={styles.row}>{place}</div>
      </Box>
    );
  }
  // In wide locales the labels of name, size and direction go above their fields. Those of x and y
  // stay as they are.
  return (
    <Box className={styles.spriteInfo}>
      <div className={styles.row}>
        <div className={classNames(styles.group, styles.name)}>
          <Label above={isWide} text={intl.formatMessage(messages.sprite)}>
            {nameField}
          </Label>
        </div>
        {place}
      </div>
      <div className={styles.row}>
        <div className={isWide ? styles.column : styles.group}>
          {isRoomy && <Label secondary text={intl.formatMessage(messages.show)} />}
          <ToggleButtons
            buttons={[
              {
                title: intl.formatMessage(messages.showSprite),
                icon: icons.show,
                iconClassName: styles.eye,
                isSelected: !disabled && visible,
                // Sets a fixed value and does not toggle, so a click on the button already
                // selected asks for the same state again.
                handleClick: () => onChangeVisibility(true),
              },
              {
                title: intl.formatMessage(messages.hideSprite),
                icon: icons.hide,
                iconClassName: styles.eye,
                isSelected: !disabled && !visible,
                handleClick: () => onChangeVisibility(false),
              },
            ]}
            disabled={disabled}
          />
        </div>
        <div className={classNames(styles.group, styles.largerInput)}>
          <Label above={isWide} secondary text={intl.formatMessage(messages.size)}>
            {numberField("size", "", props.onChangeSize)}
          </Label>
        </div>
        <div className={classNames(styles.group, styles.largerInput)}>
          <DirectionPicker
            direction={props.direction}
            disabled={disabled}
            key={id}
            labelAbove={isWide}
            rotationStyle={props.rotationStyle}
            onChangeDirection={props.onChangeDirection}
            onChangeRotationStyle={props.onChangeRotationStyle}
          />
        </div>
      </div>
    </Box>
  );
});
