/*
 * Gives the git window its buttons, fields, lists and titled sections, all with the same styles.
 * Labels come in as message descriptors and are put into the user's language here, so callers pass
 * no finished text. Other attributes go straight to the element and are spread last, so they win
 * over what is set here.
 */
import type { ButtonHTMLAttributes, InputHTMLAttributes, ReactNode, SelectHTMLAttributes } from "react";
import { FormattedMessage, type MessageDescriptor, useIntl } from "react-intl";
import { PlainButton } from "#widgets/buttons/plain-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import styles from "./git-modal.module.css";

interface ButtonProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  kind?: "primary" | "danger";
  label: MessageDescriptor;
  small?: boolean;
}

/**
 * A `className` among the attributes would replace all of the classes put together here.
 */
export function GitButton({ kind, label, small, ...attributes }: ButtonProps) {
  return (
    <PlainButton className={classNames(styles.button, kind && styles[kind], small && styles.small)} {...attributes}>
      <FormattedMessage {...label} />
    </PlainButton>
  );
}

interface FieldProps extends InputHTMLAttributes<HTMLInputElement> {
  /** Stands in the field while it is empty, and names it. */
  label: MessageDescriptor;
  /** Addresses and names run from left to right in every language. */
  isLeftToRight?: boolean;
  /** What the button beside it does; false while that cannot be pressed. */
  onEnter?: (() => void) | false;
}

/**
 * An `onKeyDown` among the attributes would take the place of the one below, and `onEnter` would
 * no longer be called.
 */
export function GitField({ label, isLeftToRight, onEnter, ...attributes }: FieldProps) {
  const text = useIntl().formatMessage(label);
  // An empty field shows its label, which has to keep the direction of the user's language.
  const dir = isLeftToRight && attributes.value ? "ltr" : undefined;
  return (
    <input
      aria-label={text}
      autoComplete="off"
      className={styles.field}
      dir={dir}
      placeholder={text}
      spellCheck={false}
      type="text"
      onKeyDown={(event) => {
        // While an input method is composing, Enter accepts the suggested characters and must not
        // press the button.
        if (event.key === "Enter" && !event.nativeEvent.isComposing && onEnter) onEnter();
      }}
      {...attributes}
    />
  );
}

interface SelectProps extends SelectHTMLAttributes<HTMLSelectElement> {
  label: MessageDescriptor;
}

export function GitSelect({ label, ...attributes }: SelectProps) {
  return <select aria-label={useIntl().formatMessage(label)} className={styles.field} {...attributes} />;
}

export function Section({
  actions,
  children,
  title,
}: {
  actions?: ReactNode;
  children: ReactNode;
  title: MessageDescriptor;
}) {
  return (
    <section className={styles.section}>
      <div className={styles.header}>
        <h2 className={styles.title}>
          <FormattedMessage {...title} />
        </h2>
        {actions}
      </div>
      {children}
    </section>
  );
}
