const RIGHT_TO_LEFT =
  /[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}\p{Script=Adlam}]/u;

/** Names and typed values run as their first letter does; without one, as "-4", from left to right. */
export function runsRightToLeft(text: string): boolean {
  const letter = /\p{L}/u.exec(text)?.[0];
  return !!letter && RIGHT_TO_LEFT.test(letter);
}

/**
 * Gives a drawn text its base direction, which orders mixed parts and mirrors signs such as ">". Its place stays
 * counted from the left.
 */
export function setDirection(element: Element, rightToLeft: boolean): void {
  // Nearly all texts run from left to right and have neither attribute.
  if (rightToLeft === (element.getAttribute("direction") === "rtl")) return;
  if (rightToLeft) {
    element.setAttribute("direction", "rtl");
    element.setAttribute("text-anchor", "end");
  } else {
    element.removeAttribute("direction");
    element.removeAttribute("text-anchor");
  }
}
