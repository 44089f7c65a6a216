import type { MouseEvent } from "react";

/**
 * Many people double-click everything. After the first click something else may lie under the pointer, which the second
 * one was not meant for.
 */
export const isFirstClick = ({ detail }: MouseEvent): boolean => detail < 2;
