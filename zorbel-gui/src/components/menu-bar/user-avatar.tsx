/*
 * Draws a user's picture with an empty alt text, so screen readers pass over it.
 */
import { classNames } from "#widgets/class-names.ts";
import styles from "./user-avatar.module.css";

export function UserAvatar({ className, imageUrl }: { className?: string; imageUrl?: string }) {
  return <img alt="" className={classNames(className, styles.userThumbnail)} draggable={false} src={imageUrl} />;
}
