import { useEffect } from "react";
import { FormattedMessage } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { setOpsPerFrameState } from "../../../reducers/pq.ts";
import styles from "./framerate-indicator.module.css";

const STANDARD_FRAMERATE = 30;
/** How often the runtime is asked for its steps per frame, in milliseconds: scripts may change them unseen. */
const POLL_TIME = 100;

/** Tells in which ways the project does not run as usual. */
export function FramerateIndicator({ isSmall = false }: { isSmall?: boolean }) {
  const { dispatch, getState } = useEditorStore();
  const vm = useEditorState((state) => state.zorbelGui.vm);
  const framerate = useEditorState((state) => state.zorbelGui.pq.framerate);
  const interpolation = useEditorState((state) => state.zorbelGui.pq.interpolation);
  const opsPerFrame = useEditorState((state) => state.zorbelGui.pq.opsPerFrame);

  useEffect(() => {
    const timer = setInterval(() => {
      const current = vm.getOpsPerFrame();
      if (current !== getState().zorbelGui.pq.opsPerFrame) dispatch(setOpsPerFrameState(current));
    }, POLL_TIME);
    return () => clearInterval(timer);
  }, [vm, dispatch, getState]);

  return (
    <div className={classNames(styles.indicators, isSmall && styles.isSmall)}>
      {framerate !== STANDARD_FRAMERATE && framerate !== 0 && (
        <div className={styles.indicator}>
          <FormattedMessage
            defaultMessage="{framerate} FPS"
            description="Frames per second"
            id="pq.fps"
            values={{ framerate }}
          />
        </div>
      )}
      {opsPerFrame !== 1 && (
        <div className={styles.indicator}>
          <FormattedMessage
            defaultMessage="{opsPerFrame} OPF"
            description="Steps per frame"
            id="pq.opf"
            values={{ opsPerFrame }}
          />
        </div>
      )}
      {interpolation && (
        <div className={styles.indicator}>
          <FormattedMessage
            defaultMessage="Interpolation"
            description="Sprites are drawn between their steps, too"
            id="pq.interpolationEnabled"
          />
        </div>
      )}
    </div>
  );
}
