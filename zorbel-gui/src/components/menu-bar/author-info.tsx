/*
 * Shows a project's title and author beside the author's picture, purely from props. The name is
 * put into the translated sentence as a styled element, so a translation can place "by" on either
 * side of it.
 */
import { FormattedMessage } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import styles from "./author-info.module.css";
import { UserAvatar } from "./user-avatar.tsx";

interface Props {
  className?: string;
  /**
   * Passed on to `UserAvatar` even when undefined, so the case without a picture is decided there.
   */
  imageUrl?: string;
  projectTitle: string;
  username: string;
}

/** Whose project a visitor is looking at. */
export function AuthorInfo({ className, imageUrl, projectTitle, username }: Props) {
  return (
    <div className={classNames(className, styles.authorInfo)}>
      <UserAvatar className={styles.avatar} imageUrl={imageUrl} />
      <div>
        <h1 className={styles.projectTitle}>{projectTitle}</h1>
        <div className={styles.usernameLine}>
          <FormattedMessage
            defaultMessage="by {username}"
            description="Names the author of a project"
            id="gui.authorInfo.byUser"
            values={{ username: <span className={styles.username}>{username}</span> }}
          />
        </div>
      </div>
    </div>
  );
}
