/*
 * Covers the editor or the stage with a picture, a progress bar and changing tips while a project
 * loads. Loader draws the frame once, and useProgress then writes the bar's width and the status
 * text straight into their elements as the VM reports assets. Tips go the usual way, through state
 * and a timer. In full screen the box acts as a modal dialog that takes the focus and gives it
 * back; over the stage alone it is a mere status.
 */
import { type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from "react";
import { FormattedMessage, type MessageDescriptor, useIntl } from "react-intl";
import { focusToReturn } from "#widgets/buttons/watch-buttons.ts";
import { classNames } from "#widgets/class-names.ts";
import { brandInfo } from "../../../lib/brand.ts";
import { useEditorState } from "../../../lib/store-hooks.ts";
import { getIsLoadingWithId } from "../../../reducers/project-state.ts";
import background from "./background.svg";
import styles from "./loader.module.css";
import { Logo } from "./logo.tsx";
import { tips } from "./tips.ts";

/**
 * The id of creatingProject is also what a caller passes as messageId to get that headline.
 */
const messages = {
  loadingProject: {
    id: "gui.loader.headline",
    defaultMessage: "Loading Project",
    description: "A project is being loaded",
  },
  creatingProject: {
    id: "gui.loader.creating",
    defaultMessage: "Creating Project",
    description: "A new project is being made",
  },
  projectData: {
    id: "pq.loader.projectData",
    defaultMessage: "Loading project …",
    description: "Nothing is known yet about the costumes and sounds to load",
  },
  downloadingAssets: {
    id: "pq.loader.downloadingAssets",
    defaultMessage: "Downloading assets ({complete}/{total}) …",
    description: "Costumes and sounds come from a server",
  },
  loadingAssets: {
    id: "pq.loader.loadingAssets",
    defaultMessage: "Loading assets ({complete}/{total}) …",
    description: "Costumes and sounds come from a file",
  },
} satisfies Record<string, MessageDescriptor>;

/** Milliseconds. */
const TIP_TIME = 5000;
/**
 * Least time between two drawn counts, in milliseconds. A complete count does not wait for it.
 */
const PROGRESS_TIME = 30;

interface Props {
  /** Covers the window in place of its container. */
  isFullScreen?: boolean;
  /** What is going on, for those who can't see the screen. */
  messageId?: string;
}

/** Covers the editor, or the stage alone, while a project loads. */
export function Loader({ isFullScreen, messageId = messages.loadingProject.id }: Props) {
  const intl = useIntl();
  // React draws both elements without children or width, so drawing again for a new tip leaves
  // what was written into them.
  const { bar, text } = useProgress();
  const tip = useTip();
  // An id other than that of creatingProject gives the loading headline, so the label is never
  // empty.
  const headline = messageId === messages.creatingProject.id ? messages.creatingProject : messages.loadingProject;
  const label = intl.formatMessage(headline);
  const className = classNames(styles.background, isFullScreen && styles.fullscreen);
  // Hooks must run in either shape. Over the stage the ref is not attached, so the effect finds
  // null and leaves the focus alone.
  const box = useKeptKeys();
  return (
    // Keys must not reach what is behind it.
    <div {...(isFullScreen ? box : { role: "status" })} aria-label={label} className={className}>
      <div className={styles.picture}>
        <img alt={`${brandInfo.name} Background`} className={styles.image} draggable={false} src={background} />
        <div className={styles.credit}>
          <FormattedMessage
            defaultMessage="Made by {name}"
            description="Who has drawn the picture of the loading screen"
            id="pq.loader.credit"
            values={{ name: "Trevik" }}
          />
        </div>
        <div className={styles.track}>
          <div className={styles.bar} ref={bar} />
        </div>
      </div>
      <div className={styles.details}>
        <div className={styles.brand}>
          <div className={styles.brandRow}>
            <Logo className={styles.logo} />
            <span className={styles.name}>{brandInfo.name}</span>
          </div>
          <div className={styles.slogan}>
            <FormattedMessage
              defaultMessage="Redefine the Designing Experience"
              description="Slogan under the logo"
              id="pq.loader.redefineExperience"
            />
          </div>
        </div>
        <div className={styles.news}>
          <div className={styles.status} ref={text} />
          {tip && <div className={styles.tip}>{tip}</div>}
        </div>
      </div>
    </div>
  );
}

/** What makes an element keep the keys to itself while it is there, as dialogs do. */
function useKeptKeys() {
  const ref = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const box = ref.current;
    if (!box) return;
    // Asked for before the box takes the focus, as this is where the focus goes back to.
    const former = focusToReturn();
    box.focus({ preventScroll: true });
    return () => {
      // Focus that has moved elsewhere in the meantime is left there. This has to be a layout
      // effect: its cleanup runs while the box is still in the page and can still be the active
      // element.
      if (document.activeElement === box) (former as HTMLElement | null)?.focus({ preventScroll: true });
    };
  }, []);
  // Stops Tab from leading out to the controls behind. Other keys just end up at the box, which
  // has the focus.
  const onKeyDown = (event: KeyboardEvent) => event.key === "Tab" && event.preventDefault();
  return { "aria-modal": true, onKeyDown, ref, role: "dialog", tabIndex: -1 };
}

/** Shows the runtime's progress in two elements, without drawing the screen again for each asset. */
function useProgress() {
  const intl = useIntl();
  const vm = useEditorState((state) => state.zorbelGui.vm);
  const isRemote = useEditorState((state) => getIsLoadingWithId(state.zorbelGui.projectState.loadingState));
  const bar = useRef<HTMLDivElement>(null);
  const text = useRef<HTMLDivElement>(null);
  // Once the project is there, what still comes is not part of its loading.
  const ignoreProgress = useRef(false);

  useLayoutEffect(() => {
    const { runtime } = vm;
    // Lets the first real count through without a wait.
    let shownAt = -Infinity;
    let waiting: ReturnType<typeof setTimeout> | undefined;
    const handleProgress = (complete: number, total: number) => {
      // A newer count replaces the waiting one, so a late timer cannot set the bar back.
      clearTimeout(waiting);
      if (ignoreProgress.current || !bar.current || !text.current) return;
      // Large projects report hundreds of assets between two frames. The last of them may be followed by a long wait.
      const now = performance.now();
      // With 3 of 12 drawn at 0 ms, 6 of 12 at 10 ms waits until 40 ms. Should 7 of 12 come at 35
      // ms, it is drawn at once and the waiting one is dropped.
      if (now - shownAt < PROGRESS_TIME && complete < total) {
        waiting = setTimeout(() => handleProgress(complete, total), PROGRESS_TIME);
        return;
      }
      // 0 of 0 does not start the pause, so the first real count after it shows immediately.
      if (total > 0) shownAt = now;
      // The test for 0 avoids a division that would give NaN.
      bar.current.style.width = total === 0 ? "0" : `${(complete / total) * 100}%`;
      bar.current.classList.toggle(styles.waiting!, total === 0);
      const assets = isRemote ? messages.downloadingAssets : messages.loadingAssets;
      text.current.textContent = intl.formatMessage(total === 0 ? messages.projectData : assets, { complete, total });
    };
    const handleLoaded = () => {
      if (ignoreProgress.current) return;
      // Set before the reset, so that a report sent by it cannot empty the full bar.
      ignoreProgress.current = true;
      runtime.resetProgress();
    };
    // Loading may have begun before the loader was there, so it starts from the runtime's present
    // counts.
    handleProgress(runtime.finishedAssetRequests, runtime.totalAssetRequests);
    vm.on("ASSET_PROGRESS", handleProgress);
    runtime.on("PROJECT_LOADED", handleLoaded);
    return () => {
      clearTimeout(waiting);
      vm.off("ASSET_PROGRESS", handleProgress);
      runtime.off("PROJECT_LOADED", handleLoaded);
    };
  }, [vm, isRemote, intl]);
  return { bar, text };
}

function useTip(): string | undefined {
  const [currentTipIndex, setCurrentTipIndex] = useState(0);
  useEffect(() => {
    // Three tips go 0, 1, 2 and back to 0. The least divisor of 1 keeps an empty list from giving
    // NaN; the tip is then undefined and left out.
    const timer = setInterval(() => setCurrentTipIndex((shown) => (shown + 1) % Math.max(tips.length, 1)), TIP_TIME);
    return () => clearInterval(timer);
  }, []);
  return tips[currentTipIndex]?.zh;
}
