import { useCallback, useSyncExternalStore } from "react";
import { defineMessages, type MessageDescriptor, useIntl } from "react-intl";
import type { BlockColours } from "#block-kit/colours.ts";
import type { Monitor } from "#runtime/engine/monitors.ts";
import { useEditorState } from "../../../lib/store-hooks.ts";

const messages = defineMessages({
  direction: { id: "gui.monitor.label.direction", defaultMessage: "direction", description: "Monitor of a sprite" },
  xPosition: { id: "gui.monitor.label.xPosition", defaultMessage: "x position", description: "Monitor of a sprite" },
  yPosition: { id: "gui.monitor.label.yPosition", defaultMessage: "y position", description: "Monitor of a sprite" },
  size: { id: "gui.monitor.label.size", defaultMessage: "size", description: "Monitor of a sprite" },
  costumeNumber: {
    id: "gui.monitor.label.costumeNumber",
    defaultMessage: "costume number",
    description: "Monitor of a sprite",
  },
  costumeName: {
    id: "gui.monitor.label.costumeName",
    defaultMessage: "costume name",
    description: "Monitor of a sprite",
  },
  backdropNumber: {
    id: "gui.monitor.label.backdropNumber",
    defaultMessage: "backdrop number",
    description: "Monitor of the stage",
  },
  backdropName: {
    id: "gui.monitor.label.backdropName",
    defaultMessage: "backdrop name",
    description: "Monitor of the stage",
  },
  volume: { id: "gui.monitor.label.volume", defaultMessage: "volume", description: "Monitor of a sprite's sounds" },
  answer: { id: "gui.monitor.label.answer", defaultMessage: "answer", description: "Monitor of the last answer" },
  loudness: { id: "gui.monitor.label.loudness", defaultMessage: "loudness", description: "Monitor of the microphone" },
  timer: { id: "gui.monitor.label.timer", defaultMessage: "timer", description: "Monitor of the project's timer" },
  username: { id: "gui.monitor.label.username", defaultMessage: "username", description: "Monitor of the user's name" },
  year: { id: "gui.monitor.label.year", defaultMessage: "year", description: "Monitor of the clock" },
  month: { id: "gui.monitor.label.month", defaultMessage: "month", description: "Monitor of the clock" },
  date: { id: "gui.monitor.label.date", defaultMessage: "date", description: "Monitor of the clock: day of the month" },
  dayofweek: { id: "gui.monitor.label.dayOfWeek", defaultMessage: "day of week", description: "Monitor of the clock" },
  hour: { id: "gui.monitor.label.hour", defaultMessage: "hour", description: "Monitor of the clock" },
  minute: { id: "gui.monitor.label.minute", defaultMessage: "minute", description: "Monitor of the clock" },
  second: { id: "gui.monitor.label.second", defaultMessage: "second", description: "Monitor of the clock" },
});

/** The theme's colours in which monitors show. */
type ColourKey = "data" | "data_lists" | "looks" | "motion" | "pen" | "sensing" | "sounds";
type Params = Monitor["params"];

interface Label {
  colour: ColourKey;
  /** A text of the editor, or one of the project. */
  text: MessageDescriptor | ((params: Params) => MessageDescriptor | string);
}

const isName = ({ NUMBER_NAME }: Params) => NUMBER_NAME === "name";
const clockPart = ({ CURRENTMENU }: Params): MessageDescriptor | string => {
  const part = String(CURRENTMENU).toLowerCase();
  return Object.hasOwn(messages, part) ? messages[part as keyof typeof messages] : part;
};

const labels: Record<string, Label> = {
  data_variable: { colour: "data", text: ({ VARIABLE }) => String(VARIABLE) },
  data_listcontents: { colour: "data_lists", text: ({ LIST }) => String(LIST) },
  motion_direction: { colour: "motion", text: messages.direction },
  motion_xposition: { colour: "motion", text: messages.xPosition },
  motion_yposition: { colour: "motion", text: messages.yPosition },
  looks_size: { colour: "looks", text: messages.size },
  looks_costumenumbername: {
    colour: "looks",
    text: (params) => (isName(params) ? messages.costumeName : messages.costumeNumber),
  },
  looks_backdropnumbername: {
    colour: "looks",
    text: (params) => (isName(params) ? messages.backdropName : messages.backdropNumber),
  },
  sound_volume: { colour: "sounds", text: messages.volume },
  sensing_answer: { colour: "sensing", text: messages.answer },
  sensing_loudness: { colour: "sensing", text: messages.loudness },
  sensing_timer: { colour: "sensing", text: messages.timer },
  sensing_username: { colour: "sensing", text: messages.username },
  sensing_current: { colour: "sensing", text: clockPart },
};

const getLabel = (opcode: string): Label | undefined => (Object.hasOwn(labels, opcode) ? labels[opcode] : undefined);

/** The name of an extension's block. It comes anew some time after the language has changed. */
function useExtensionLabel(opcode: string): string | undefined {
  const vm = useEditorState((state) => state.zorbelGui.vm);
  const follow = useCallback(
    (onChange: () => void) => vm.runtime.listen({ TOOLBOX_EXTENSIONS_NEED_UPDATE: onChange }),
    [vm],
  );
  return useSyncExternalStore(follow, () => vm.getLabelForOpcode(opcode)?.label);
}

/** What a monitor is called and the colour of its category. */
export function useMonitorLabel({ opcode, params, spriteName }: Monitor) {
  const intl = useIntl();
  const extensionLabel = useExtensionLabel(opcode);
  const label = getLabel(opcode);
  const source = extensionLabel ?? (typeof label?.text === "function" ? label.text(params) : label?.text) ?? opcode;
  const text = typeof source === "string" ? source : intl.formatMessage(source);
  return {
    label: spriteName ? `${spriteName}: ${text}` : text,
    colour: ((extensionLabel === undefined && label?.colour) || "pen") satisfies keyof BlockColours as ColourKey,
  };
}
