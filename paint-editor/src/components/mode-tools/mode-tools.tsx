/*
 * Shows what the current tool can be adjusted with: its size, if it has one, followed by a
 * component looked up by mode. The two lookups are independent, so a tool may have both, one or
 * neither. Selecting and reshaping offer groups of command buttons, which run against the session;
 * the other tools offer number fields, a fill choice or the font menu, whose values go to the
 * store. Command availability is worked out while rendering, which is why the button component
 * subscribes to state that it does not read directly.
 */
import type { ComponentType } from "react";
import { defineMessages, type MessageDescriptor, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import type { ImageSource } from "#widgets/icons/icon.ts";
import { editIcons } from "../../icons/edit-icons.ts";
import { outlinedShapeIcons, toolIcons } from "../../icons/tool-icons.ts";
import { canCurvePoints, canPointPoints } from "../../items/points.ts";
import {
  curveSelectedPoints,
  flipSelectedOrAll,
  pointSelectedPoints,
  removeSelectedOrAll,
} from "../../session/selection-commands.ts";
import { type PaintSession, useSession } from "../../session/session.ts";
import { setShapesFilled } from "../../store/colors.ts";
import type { Mode } from "../../store/enums.ts";
import { usePaint } from "../../store/use-paint.ts";
import { useHiddenLabels } from "../hidden-labels.ts";
import { InputGroup } from "../widgets/input-group.tsx";
import { LabeledIconButton } from "../widgets/labeled-icon-button.tsx";
import { FontDropdown } from "./font-dropdown.tsx";
import styles from "./mode-tools.module.css";
import {
  cornerRadius,
  g2CornerRadius,
  g2Smoothing,
  LabeledNumber,
  ToolSize,
  thickness,
  toolSizes,
} from "./number-options.tsx";

const messages = defineMessages({
  copy: { id: "paint.modeTools.copy", defaultMessage: "Copy", description: "Copies the selection" },
  paste: { id: "paint.modeTools.paste", defaultMessage: "Paste", description: "Inserts what was copied" },
  delete: { id: "paint.modeTools.delete", defaultMessage: "Delete", description: "Deletes the selection" },
  curved: { id: "paint.modeTools.curved", defaultMessage: "Curved", description: "Rounds the selected points" },
  pointed: {
    id: "paint.modeTools.pointed",
    defaultMessage: "Pointed",
    description: "Makes corners of the selected points",
  },
  flipHorizontal: {
    id: "paint.modeTools.flipHorizontal",
    defaultMessage: "Flip Horizontal",
    description: "Mirrors the selection sideways",
  },
  flipVertical: {
    id: "paint.modeTools.flipVertical",
    defaultMessage: "Flip Vertical",
    description: "Turns the selection upside down",
  },
  filled: { id: "paint.modeTools.filled", defaultMessage: "Filled", description: "Shapes are drawn filled" },
  outlined: { id: "paint.modeTools.outlined", defaultMessage: "Outlined", description: "Shapes are drawn as outlines" },
});

/**
 * Unlike the commands of the fixed bar, the check here gets the session, since pasting depends on
 * the clipboard in its state.
 */
interface Command {
  title: MessageDescriptor;
  icon: ImageSource;
  /** Without it the command is always there. */
  isPossible?(session: PaintSession): boolean;
  run(session: PaintSession): void;
  /** Longer than the others: only English has room for it. */
  isLong?: boolean;
}

/**
 * Shared by the reshape and the select tools, so both delete in the same way.
 */
const remove: Command = { title: messages.delete, icon: editIcons.remove, run: removeSelectedOrAll };

/**
 * An inner list becomes one visual group. It must not be empty, and its first title must differ
 * from those of the other groups, because that title's id serves as the group's key.
 */
const reshapeCommands: Command[][] = [
  [
    { title: messages.curved, icon: editIcons.curved, isPossible: canCurvePoints, run: curveSelectedPoints },
    { title: messages.pointed, icon: editIcons.pointed, isPossible: canPointPoints, run: pointSelectedPoints },
  ],
  [remove],
];

const selectCommands: Command[][] = [
  [
    { title: messages.copy, icon: editIcons.copy, run: (session) => session.onCopyToClipboard() },
    {
      title: messages.paste,
      icon: editIcons.paste,
      // Reads the clipboard at the moment of the call; a button shows a change only because its
      // component renders again when the clipboard does.
      isPossible: ({ state }) => state.clipboard.items.length > 0,
      run: (session) => session.onPasteFromClipboard(),
    },
  ],
  [remove],
  [
    {
      title: messages.flipHorizontal,
      icon: editIcons.flipHorizontal,
      run: (session) => flipSelectedOrAll(session, "horizontal"),
      isLong: true,
    },
    {
      title: messages.flipVertical,
      icon: editIcons.flipVertical,
      run: (session) => flipSelectedOrAll(session, "vertical"),
      isLong: true,
    },
  ],
];

/**
 * Draws the groups and passes the session to the checks and the actions, so that the command lists
 * can stay constants outside any component.
 */
function Commands({ groups }: { groups: Command[][] }) {
  const session = useSession();
  const { formatMessage } = useIntl();
  // Two levels of hiding: in "de" all captions go, in "fr" just those marked as long, and in "en"
  // none.
  const hidden = useHiddenLabels();
  // What is possible depends on these.
  usePaint((paint) => paint.selectedItems);
  // Without this subscription, Paste would stay disabled after the first copy until something else
  // caused a render.
  usePaint((paint) => paint.clipboard);
  // The dashed border separates groups, so the last one has none: of the three select groups,
  // those at index 0 and 1 get it and the one at index 2 does not.
  return groups.map((commands, i) => (
    <InputGroup
      className={classNames(i < groups.length - 1 && styles.modDashedBorder, styles.modLabeledIconHeight)}
      key={commands[0]!.title.id}
    >
      {commands.map(({ title, icon, isPossible, run, isLong }) => (
        <LabeledIconButton
          disabled={isPossible && !isPossible(session)}
          hideLabel={isLong ? hidden.long : hidden.all}
          imgSrc={icon}
          key={title.id}
          onClick={() => run(session)}
          title={formatMessage(title)}
        />
      ))}
    </InputGroup>
  ));
}

/** Whether the ovals and rectangles of bitmaps are filled; if not, how thick their outlines are. */
function ShapeFilling({ mode }: { mode: keyof typeof outlinedShapeIcons }) {
  const { dispatch } = useSession();
  const { formatMessage } = useIntl();
  // One flag is shared by ovals and rectangles, so a choice made for one shape also holds for the
  // other.
  const isFilled = usePaint((paint) => paint.fillBitmapShapes);
  // Called for both values, which makes a pair where exactly one button is pressed. The pressed
  // one can be clicked again and merely stores the same value.
  const choice = (filled: boolean) => (
    <InputGroup>
      <LabeledIconButton
        aria-pressed={isFilled === filled}
        gray
        highlighted={isFilled === filled}
        imgSrc={(filled ? toolIcons : outlinedShapeIcons)[mode]}
        onClick={() => dispatch(setShapesFilled(filled))}
        title={formatMessage(filled ? messages.filled : messages.outlined)}
      />
    </InputGroup>
  );
  // Thickness has no meaning for a filled shape, so its field comes and goes with the flag.
  return (
    <>
      {choice(true)}
      {choice(false)}
      {!isFilled && <LabeledNumber option={thickness} />}
    </>
  );
}

/**
 * Stands as a constant of its own because the vector and the bitmap selection use the same
 * component.
 */
const SelectOptions = () => <Commands groups={selectCommands} />;
const TextOptions = () => (
  <InputGroup>
    <FontDropdown />
  </InputGroup>
);

/** What the tools offer besides their size. */
const options: { readonly [Tool in Mode]?: ComponentType } = {
  SELECT: SelectOptions,
  BIT_SELECT: SelectOptions,
  // The inline components in this table are created once, with the module. Created during a render
  // they would be new types each time, and React would remount their fields and lose what is being
  // typed.
  RESHAPE: () => <Commands groups={reshapeCommands} />,
  TEXT: TextOptions,
  BIT_TEXT: TextOptions,
  BIT_OVAL: () => <ShapeFilling mode="BIT_OVAL" />,
  BIT_RECT: () => <ShapeFilling mode="BIT_RECT" />,
  ROUNDED_RECT: () => <LabeledNumber option={cornerRadius} />,
  G2_CURVATURE: () => (
    <>
      <LabeledNumber option={g2CornerRadius} />
      <LabeledNumber option={g2Smoothing} />
    </>
  ),
};

/** The options of the current tool. */
export function ModeTools() {
  // The mode is also the key of the size field below, so a change of tool mounts a fresh field
  // instead of carrying half-typed input over to another tool's size.
  const mode = usePaint((paint) => paint.mode);
  const size = toolSizes[mode];
  // Undefined for a tool without further options. BIT_LINE, for example, has just a size, while
  // BIT_RECT has options but no size beside its icon.
  const Options = options[mode];
  return (
    <div className={styles.modeTools}>
      {size && <ToolSize key={mode} mode={mode} option={size} />}
      {Options && <Options />}
    </div>
  );
}
