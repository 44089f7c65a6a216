import { classNames } from "#widgets/class-names.ts";
import styles from "./icon.module.css";

/** A line drawing, `lucide-static/icons/NAME.svg?raw`, in the colour of the text around it. */
export function Icon({ className, drawing }: { className?: string; drawing: string }) {
  return (
    <span
      aria-hidden="true"
      className={classNames(styles.icon, className)}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: a drawing of our own
      dangerouslySetInnerHTML={{ __html: drawing }}
    />
  );
}
