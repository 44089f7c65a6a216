/*
 * Renders two number fields for the width and height of the stage, with help and a warning for
 * large sizes. The fields show the size held in the editor's store, but a submitted value goes to
 * the vm, not to the store. Each field sends its own new value together with the other dimension
 * as it stands, since the vm takes both at once.
 */
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import { BufferedInput } from "#widgets/fields/index.ts";
import { useEditorState } from "../../../lib/store-hooks.ts";
import { defaultStageSize } from "../../../reducers/custom-stage-size.ts";
import { LearnMoreSuffix } from "./learn-more.tsx";
import { SettingWithHelp } from "./setting-with-help.tsx";
import styles from "./settings-modal.module.css";

/** From this width or height on, a stage slows projects down. */
const LARGE_STAGE = 1000;
/**
 * Shared by the help text and the large-stage warning, so both link to the same documentation
 * page.
 */
const SLUG = "custom-stage-size";

/**
 * The visible label covers both fields at once, so each gets a name of its own for screen readers.
 */
const messages = defineMessages({
  width: { id: "pq.settingsModal.stageWidth", defaultMessage: "Stage width", description: "Names a field" },
  height: { id: "pq.settingsModal.stageHeight", defaultMessage: "Stage height", description: "Names a field" },
});

export function CustomStageSizeSetting() {
  const intl = useIntl();
  const vm = useEditorState((state) => state.zorbelGui.vm);
  // This is the size in force, not the text being typed, so the warning and the active mark change
  // only when the store does.
  const { width, height } = useEditorState((state) => state.zorbelGui.customStageSize);
  // The bounds are for the arrow keys; the runtime decides what it accepts.
  // A stage that is small for a moment moves what stands on it.
  const field = {
    className: styles.customStageSizeInput,
    max: 1024,
    min: 0,
    onlyWhenLeft: true,
    step: 1,
    type: "number",
  };
  // One changed dimension is enough to mark the setting active, and one large dimension is enough
  // for the warning: 1000 by 360 shows it, 999 by 999 does not. The warning is passed as
  // secondary, so it stays visible while the help is closed.
  return (
    <SettingWithHelp
      active={width !== defaultStageSize.width || height !== defaultStageSize.height}
      help={
        <FormattedMessage
          defaultMessage="Changes the size of the Zorbel stage from 480x360 to something else. Try 640x360 to make the stage widescreen. Very few projects will handle this properly."
          description="Help of a setting"
          id="pq.settingsModal.customStageSizeHelp"
        />
      }
      primary={
        <div className={styles.customStageSize}>
          <FormattedMessage
            defaultMessage="Custom Stage Size:"
            description="Fields for width and height follow"
            id="pq.settingsModal.customStageSize"
          />
          <BufferedInput
            {...field}
            aria-label={intl.formatMessage(messages.width)}
            value={width}
            onSubmit={(value: number) => vm.setStageSize(value, height)}
          />
          <span>×</span>
          <BufferedInput
            {...field}
            aria-label={intl.formatMessage(messages.height)}
            value={height}
            onSubmit={(value: number) => vm.setStageSize(width, value)}
          />
        </div>
      }
      secondary={
        (width >= LARGE_STAGE || height >= LARGE_STAGE) && (
          <div className={styles.warning}>
            <FormattedMessage
              defaultMessage="Using a custom stage size this large is not recommended! Instead, use a lower size with the same aspect ratio and let fullscreen mode upscale it to match the user's display."
              description="Warning under the stage size"
              id="pq.settingsModal.largeStageWarning"
            />
            <LearnMoreSuffix slug={SLUG} />
          </div>
        )
      }
      slug={SLUG}
    />
  );
}
