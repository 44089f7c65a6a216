import type { HTMLAttributes, Ref } from "react";
import { classNames } from "../class-names.ts";
import styles from "./box.module.css";

interface Props extends HTMLAttributes<HTMLDivElement> {
  componentRef?: Ref<HTMLDivElement>;
}

/** A plain block of the layout. Its own class stands last, so that the caller's class names the element. */
export function Box({ className, componentRef, ...attributes }: Props) {
  return <div {...attributes} className={classNames(className, styles.box)} ref={componentRef} />;
}
