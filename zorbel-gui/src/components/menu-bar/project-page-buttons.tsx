import remixSvg from "lucide-static/icons/shuffle.svg?raw";
import { FormattedMessage } from "react-intl";
import { Button } from "#widgets/buttons/button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { whiteIcon } from "#widgets/icons/index.ts";
import type { EditorProps } from "../../lib/editor-props.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { closeFileMenu } from "../../reducers/menus.ts";
import { setPlayer } from "../../reducers/mode.ts";
import { autoUpdateProject, getIsShowingProject, getIsUpdating, remixProject } from "../../reducers/project-state.ts";
import { ComingSoonWrapper } from "./coming-soon.tsx";
import { CommunityButton } from "./community-button.tsx";
import styles from "./menu-bar.module.css";
import { shouldSaveBeforeTransition } from "./project-commands.ts";
import { SeeInsideButton } from "./see-inside-button.tsx";
import { ShareButton } from "./share-button.tsx";
import { useProjectUpdateWaiter } from "./use-project-update-waiter.ts";

// What a project server with pages for its projects adds to the bar.

const remixIcon = whiteIcon(remixSvg);

/** The player stands for the project's page. */
function useProjectPage() {
  const { dispatch } = useEditorStore();
  // The switch to the player is only handed over here; it runs when the waiter sees fit. After
  // Share it comes with the end of the update, not with the click.
  const waitForUpdate = useProjectUpdateWaiter(() => dispatch(setPlayer(true)));
  // Updating counts as ready too, otherwise the buttons would vanish during the very save they
  // started.
  const isReady = useEditorState(({ zorbelGui: { projectState } }) => {
    return getIsShowingProject(projectState.loadingState) || getIsUpdating(projectState.loadingState);
  });
  /** Shows the page, after saving where that is asked for. */
  const open = (isSaveNeeded: boolean) => {
    // The update is started first, then the waiter learns whether there is one to wait for.
    if (isSaveNeeded) dispatch(autoUpdateProject());
    waitForUpdate(isSaveNeeded);
  };
  return { isReady, open };
}

/**
 * `canShare` is looked at first, so the "coming soon" button shows only where sharing is not
 * possible. With neither prop nothing is drawn.
 */
export function ShareSlot({ canSave, canShare, isShared, onShare, showComingSoon }: EditorProps) {
  const { isReady, open } = useProjectPage();
  const handleShare = () => {
    // A project that is already shared keeps its button, but a click neither calls the host nor
    // saves again.
    if (isShared) return;
    onShare?.();
    // Saves whenever saving is possible, changed or not. With `canSave` and no changes, Share
    // still goes through an update, whereas the Community button below opens the page without one.
    open(Boolean(canSave));
  };
  const button = { className: styles.menuBarButton, isShared };
  if (canShare) {
    return (
      isReady && (
        <div className={styles.menuBarItem}>
          <ShareButton {...button} onClick={handleShare} />
        </div>
      )
    );
  }
  if (!showComingSoon) return null;
  return (
    <div className={styles.menuBarItem}>
      <ComingSoonWrapper tooltipId="share-button">
        <ShareButton {...button} />
      </ComingSoonWrapper>
    </div>
  );
}

export function RemixSlot({ canRemix }: EditorProps) {
  const { dispatch } = useEditorStore();
  if (!canRemix) return null;
  return (
    <div className={styles.menuBarItem}>
      <Button
        className={classNames(styles.menuBarButton, styles.remixButton)}
        iconClassName={styles.remixButtonIcon}
        iconSrc={remixIcon}
        onClick={() => {
          dispatch(remixProject());
          dispatch(closeFileMenu());
        }}
      >
        <FormattedMessage defaultMessage="Remix" description="Makes a version of one's own" id="gui.menuBar.remix" />
      </Button>
    </div>
  );
}

/**
 * The item itself is drawn even when the control inside turns out to be nothing.
 */
export function CommunitySlot(props: EditorProps) {
  return (
    <div className={styles.menuBarItem}>
      <CommunityControl {...props} />
    </div>
  );
}

function CommunityControl(props: EditorProps) {
  const store = useEditorStore();
  const { isReady, open } = useProjectPage();
  const className = styles.menuBarButton;
  // The first prop that is set decides: community, then "coming soon", then "See inside". While a
  // community project is not ready nothing shows, and the later cases are not tried.
  if (props.enableCommunity) {
    // Whether to save is worked out at the click from the store's current state, so a change made
    // since the last render still counts.
    const handleClick = () => open(shouldSaveBeforeTransition(store, props));
    return isReady && <CommunityButton className={className} onClick={handleClick} />;
  }
  if (props.showComingSoon) {
    return (
      <ComingSoonWrapper tooltipId="community-button">
        <CommunityButton className={className} />
      </ComingSoonWrapper>
    );
  }
  if (!props.enableSeeInside) return null;
  return <SeeInsideButton className={className} onClick={() => store.dispatch(setPlayer(false))} />;
}
