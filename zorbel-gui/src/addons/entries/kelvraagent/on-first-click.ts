import type { MouseEvent } from "react";

/** For a button that another one replaces when it is pressed: a double click means the first one alone. */
export const onFirstClick =
  (act: () => void) =>
  ({ detail }: MouseEvent): void => {
    if (detail < 2) act();
  };
