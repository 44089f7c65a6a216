/*
 * Shows a gauge with a label for each setting that differs from the usual: frame rate, steps per
 * frame and interpolation. The settings come from the store, and with all of them as usual nothing
 * is drawn.
 */
import gauge from "lucide-static/icons/gauge.svg?raw";
import { type MessageDescriptor, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { accentIcon } from "#widgets/icons/index.ts";
import { ThemedImage } from "#widgets/icons/themed-image.tsx";
import { useEditorState } from "../../../lib/store-hooks.ts";
import styles from "./framerate-indicator.module.css";

const messages = {
  fps: { id: "pq.fps", defaultMessage: "{framerate} FPS", description: "Frames per second" },
  opf: { id: "pq.opf", defaultMessage: "{opsPerFrame} OPF", description: "Steps per frame" },
  interpolation: {
    id: "pq.interpolationEnabled",
    defaultMessage: "Interpolation",
    description: "Sprites are drawn between their steps, too",
  },
} satisfies Record<string, MessageDescriptor>;

/**
 * A project at this rate gets no label for it.
 */
const STANDARD_FRAMERATE = 30;

const icon = accentIcon(gauge);

interface Props {
  signClass?: string;
  /** Without it there are no words. */
  wordsClass?: string;
}

/** Tells in which ways the project does not run as usual. */
export function FramerateIndicator({ signClass, wordsClass }: Props) {
  const intl = useIntl();
  const framerate = useEditorState((state) => state.zorbelGui.pq.framerate);
  const interpolation = useEditorState((state) => state.zorbelGui.pq.interpolation);
  const opsPerFrame = useEditorState((state) => state.zorbelGui.pq.opsPerFrame);

  // Collected first, because the gauge's title needs all labels together while the words show them
  // one by one. At 60 frames, 1 step per frame and with interpolation on, they are "60 FPS" and
  // "Interpolation".
  const labels: string[] = [];
  // A rate of 0 gets no label either, so "0 FPS" is never shown.
  if (framerate !== STANDARD_FRAMERATE && framerate !== 0) labels.push(intl.formatMessage(messages.fps, { framerate }));
  if (opsPerFrame !== 1) labels.push(intl.formatMessage(messages.opf, { opsPerFrame }));
  if (interpolation) labels.push(intl.formatMessage(messages.interpolation));
  if (labels.length === 0) return null;
  // One label per line. As tooltip and alternative text it still tells everything when there is no
  // room for words.
  const title = labels.join("\n");
  return (
    <>
      <ThemedImage
        alt={title}
        className={classNames(styles.sign, signClass)}
        draggable={false}
        src={icon}
        title={title}
      />
      {wordsClass &&
        labels.map((label) => (
          <div className={classNames(styles.indicator, wordsClass)} key={label}>
            {label}
          </div>
        ))}
    </>
  );
}
