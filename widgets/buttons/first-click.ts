import type { MouseEvent } from "react";

/**
 * Many people double-click everything. After the first click something else may lie under the pointer, which the second
 * one was not meant for.
 */
export const isFirstClick = ({ detail }: MouseEvent): boolean => detail < 2;

/** The click at the end of a drag is none. A key that is pressed after the drag means the button all the same. */
export const isByPointer = ({ detail }: Pick<MouseEvent, "detail">): boolean => detail > 0;
