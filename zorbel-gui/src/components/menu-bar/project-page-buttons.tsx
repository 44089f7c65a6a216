import seeInsideSvg from "lucide-static/icons/code-xml.svg?raw";
import remixSvg from "lucide-static/icons/shuffle.svg?raw";
import communitySvg from "lucide-static/icons/users.svg?raw";
import { FormattedMessage } from "react-intl";
import type { EditorProps } from "../../lib/editor-props.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { closeFileMenu } from "../../reducers/menus.ts";
import { setPlayer } from "../../reducers/mode.ts";
import { autoUpdateProject, getIsShowingProject, getIsUpdating, remixProject } from "../../reducers/project-state.ts";
import { Button } from "../button/button.tsx";
import { classNames } from "../class-names.ts";
import { whiteIcon } from "../icons/index.ts";
import { ComingSoon } from "./coming-soon.tsx";
import communityStyles from "./community-button.module.css";
import styles from "./menu-bar.module.css";
import seeInsideStyles from "./see-inside-button.module.css";
import shareStyles from "./share-button.module.css";
import { useProjectUpdateWaiter } from "./use-project-update-waiter.ts";

// What a project server with pages for its projects adds to the bar.

const communityIcon = whiteIcon(communitySvg);
const remixIcon = whiteIcon(remixSvg);
const seeInsideIcon = whiteIcon(seeInsideSvg);

/** The player stands for the project's page. */
function useProjectPage() {
  const { dispatch } = useEditorStore();
  const waitForUpdate = useProjectUpdateWaiter(() => dispatch(setPlayer(true)));
  const isReady = useEditorState(({ zorbelGui: { projectState } }) => {
    return getIsShowingProject(projectState.loadingState) || getIsUpdating(projectState.loadingState);
  });
  /** Shows the page, after saving where that is asked for. */
  const open = (isSaveNeeded: boolean) => {
    if (isSaveNeeded) dispatch(autoUpdateProject());
    waitForUpdate(isSaveNeeded);
  };
  return { isReady, open };
}

export function ShareSlot({ canSave, canShare, isShared, onShare, showComingSoon }: EditorProps) {
  const { isReady, open } = useProjectPage();
  const handleShare = () => {
    if (isShared) return;
    onShare?.();
    open(Boolean(canSave));
  };
  const shareButton = (onClick?: () => void) => (
    <Button
      className={classNames(styles.menuBarButton, shareStyles.shareButton, isShared && shareStyles.shareButtonIsShared)}
      onClick={onClick}
    >
      {isShared ? (
        <FormattedMessage defaultMessage="Shared" description="Everybody sees it" id="gui.menuBar.isShared" />
      ) : (
        <FormattedMessage defaultMessage="Share" description="Shows it to everybody" id="gui.menuBar.share" />
      )}
    </Button>
  );
  if (canShare) return isReady && <div className={styles.menuBarItem}>{shareButton(handleShare)}</div>;
  if (!showComingSoon) return null;
  return (
    <div className={styles.menuBarItem}>
      <ComingSoon id="share-button">{shareButton()}</ComingSoon>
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

export function CommunitySlot(props: EditorProps) {
  return (
    <div className={styles.menuBarItem}>
      <CommunityControl {...props} />
    </div>
  );
}

function CommunityControl(props: EditorProps) {
  const { dispatch } = useEditorStore();
  const isProjectChanged = useEditorState((state) => state.zorbelGui.projectChanged);
  const { isReady, open } = useProjectPage();
  const communityButton = (onClick?: () => void) => (
    <Button
      className={classNames(styles.menuBarButton, communityStyles.communityButton)}
      iconClassName={communityStyles.communityButtonIcon}
      iconHeight={20}
      iconSrc={communityIcon}
      iconWidth={20}
      onClick={onClick}
    >
      <FormattedMessage
        defaultMessage="See Project Page"
        description="Leaves the editor"
        id="gui.menuBar.seeProjectPage"
      />
    </Button>
  );
  if (props.enableCommunity) {
    return isReady && communityButton(() => open(Boolean(props.canSave && isProjectChanged)));
  }
  if (props.showComingSoon) return <ComingSoon id="community-button">{communityButton()}</ComingSoon>;
  if (!props.enableSeeInside) return null;
  return (
    <Button
      className={classNames(styles.menuBarButton, seeInsideStyles.seeInsideButton)}
      iconClassName={seeInsideStyles.seeInsideButtonIcon}
      iconHeight={20}
      iconSrc={seeInsideIcon}
      iconWidth={20}
      onClick={() => dispatch(setPlayer(false))}
    >
      <FormattedMessage defaultMessage="See inside" description="Opens the editor" id="pq.menuBar.seeInside" />
    </Button>
  );
}
