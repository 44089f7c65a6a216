/*
 * Holds the fixed parts of the sound editor: its texts, the pictures of its tool buttons, and a
 * table with one row for each effect button. The editor walks through the table to draw the
 * buttons and hands a row's effect back to its owner when that button is clicked, so a new effect
 * button needs a row here and no change to the layout. The rows take their names from AudioEffects
 * and their labels from the messages, which therefore have to be defined before the table.
 */
import botSvg from "lucide-static/icons/bot.svg?raw";
import copyToNewSvg from "lucide-static/icons/file-input.svg?raw";
import rabbitSvg from "lucide-static/icons/rabbit.svg?raw";
import echoSvg from "lucide-static/icons/radio.svg?raw";
import redoSvg from "lucide-static/icons/redo.svg?raw";
import reverseSvg from "lucide-static/icons/rewind.svg?raw";
import scissorsSvg from "lucide-static/icons/scissors.svg?raw";
import fadeOutSvg from "lucide-static/icons/trending-down.svg?raw";
import fadeInSvg from "lucide-static/icons/trending-up.svg?raw";
import turtleSvg from "lucide-static/icons/turtle.svg?raw";
import undoSvg from "lucide-static/icons/undo.svg?raw";
import softerSvg from "lucide-static/icons/volume-1.svg?raw";
import louderSvg from "lucide-static/icons/volume-2.svg?raw";
import muteSvg from "lucide-static/icons/volume-x.svg?raw";
import { defineMessages, type MessageDescriptor } from "react-intl";
import { accentIcon, type ImageSource } from "#widgets/icons/index.ts";
import { AudioEffects, type EffectName } from "../../../lib/audio/effects.ts";
import copySvg from "./copy.svg?raw";
import pasteSvg from "./paste.svg?raw";

/**
 * The editor uses these in two ways: as formatted elements, and through intl.formatMessage where a
 * title has to be a plain string, as on undo, redo and play. The texts therefore have to stay free
 * of placeholders, since no values are passed with them. The effect labels are reached through
 * effectRows and not by key in the editor.
 */
export const messages = defineMessages({
  sound: { id: "gui.soundEditor.sound", defaultMessage: "Sound", description: "Label of the sound's name" },
  play: { id: "gui.soundEditor.play", defaultMessage: "Play", description: "Button of the sound editor" },
  stop: { id: "gui.soundEditor.stop", defaultMessage: "Stop", description: "Button of the sound editor" },
  copy: { id: "gui.soundEditor.copy", defaultMessage: "Copy", description: "Button of the sound editor" },
  paste: { id: "gui.soundEditor.paste", defaultMessage: "Paste", description: "Button of the sound editor" },
  copyToNew: {
    id: "gui.soundEditor.copyToNew",
    defaultMessage: "Copy to New",
    description: "Makes a sound of what is selected",
  },
  delete: { id: "gui.soundEditor.delete", defaultMessage: "Delete", description: "Button of the sound editor" },
  undo: { id: "gui.soundEditor.undo", defaultMessage: "Undo", description: "Button of the sound editor" },
  redo: { id: "gui.soundEditor.redo", defaultMessage: "Redo", description: "Button of the sound editor" },
  faster: { id: "gui.soundEditor.faster", defaultMessage: "Faster", description: "Sound effect" },
  slower: { id: "gui.soundEditor.slower", defaultMessage: "Slower", description: "Sound effect" },
  louder: { id: "gui.soundEditor.louder", defaultMessage: "Louder", description: "Sound effect" },
  softer: { id: "gui.soundEditor.softer", defaultMessage: "Softer", description: "Sound effect" },
  mute: { id: "gui.soundEditor.mute", defaultMessage: "Mute", description: "Sound effect" },
  fadeIn: { id: "gui.soundEditor.fadeIn", defaultMessage: "Fade in", description: "Sound effect" },
  fadeOut: { id: "gui.soundEditor.fadeOut", defaultMessage: "Fade out", description: "Sound effect" },
  reverse: { id: "gui.soundEditor.reverse", defaultMessage: "Reverse", description: "Sound effect" },
  robot: { id: "gui.soundEditor.robot", defaultMessage: "Robot", description: "Sound effect" },
  echo: { id: "gui.soundEditor.echo", defaultMessage: "Echo", description: "Sound effect" },
  stereo: { id: "pq.stereo", defaultMessage: "Stereo", description: "A sound with two channels" },
  mono: { id: "pq.mono", defaultMessage: "Mono", description: "A sound with one channel" },
  tooLarge: {
    id: "pq.tooLarge",
    defaultMessage: "This sound may be too large to upload to Zorbel.",
    description: "Notice below a sound",
  },
  stereoAlert: {
    id: "pq.stereoAlert",
    defaultMessage: "Editing this stereo sound will irreversibly convert it to mono.",
    description: "Notice below a sound",
  },
});

/**
 * Each entry is a picture still waiting for its accent colour: use-sound-icon.ts shows how such a
 * source is called with the accent to get an address. That is why they can be made once at load
 * and still follow a change of colour. Delete is drawn as scissors.
 */
export const icons = {
  copy: accentIcon(copySvg),
  copyToNew: accentIcon(copyToNewSvg),
  delete: accentIcon(scissorsSvg),
  paste: accentIcon(pasteSvg),
  redo: accentIcon(redoSvg),
  undo: accentIcon(undoSvg),
};

interface EffectRow {
  /**
   * Passed to onEffect on a click, and also the React key of the button, so two rows must not
   * share an effect.
   */
  effect: EffectName;
  icon: ImageSource;
  /** Its picture has a direction, which the reading direction turns round. */
  isMirrored?: boolean;
  /**
   * Becomes the title of the button, so it has to make sense without the picture.
   */
  label: MessageDescriptor;
}

/**
 * Taken from the effects themselves and not typed again as strings, so that a button cannot ask
 * for an effect under a name that AudioEffects does not list.
 */
const { ECHO, FADEIN, FADEOUT, FASTER, LOUDER, MUTE, REVERSE, ROBOT, SLOWER, SOFTER } = AudioEffects.effectTypes;

/** The effects in the order of their buttons. */
export const effectRows: readonly EffectRow[] = [
  { effect: FASTER, icon: accentIcon(rabbitSvg), label: messages.faster },
  { effect: SLOWER, icon: accentIcon(turtleSvg), label: messages.slower },
  { effect: LOUDER, icon: accentIcon(louderSvg), isMirrored: true, label: messages.louder },
  { effect: SOFTER, icon: accentIcon(softerSvg), isMirrored: true, label: messages.softer },
  { effect: MUTE, icon: accentIcon(muteSvg), isMirrored: true, label: messages.mute },
  { effect: FADEIN, icon: accentIcon(fadeInSvg), label: messages.fadeIn },
  { effect: FADEOUT, icon: accentIcon(fadeOutSvg), label: messages.fadeOut },
  { effect: REVERSE, icon: accentIcon(reverseSvg), label: messages.reverse },
  { effect: ROBOT, icon: accentIcon(botSvg), label: messages.robot },
  { effect: ECHO, icon: accentIcon(echoSvg), label: messages.echo },
];
