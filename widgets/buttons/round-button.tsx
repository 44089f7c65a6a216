import type { ComponentPropsWithRef } from "react";
import { classNames } from "../class-names.ts";
import styles from "./round-button.module.css";

/** A filled circle with an icon. */
export const RoundButton = ({ className, ...attributes }: ComponentPropsWithRef<"button">) => (
  <button type="button" {...attributes} className={classNames(styles.roundButton, className)} />
);
