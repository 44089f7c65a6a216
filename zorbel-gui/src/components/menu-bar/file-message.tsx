import { FormattedMessage, type MessageDescriptor } from "react-intl";
import styles from "./file-message.module.css";

/** The name of a file, which may be long. Its parent is a flexible box. */
export const FileName = ({ children }: { children: string }) => <bdi className={styles.name}>{children}</bdi>;

/** A text about a file. */
export const FileMessage = ({ file, ...text }: MessageDescriptor & { file: string }) => (
  <span className={styles.message}>
    <FormattedMessage {...text} values={{ file: <FileName>{file}</FileName> }} />
  </span>
);
