/**
 * What closes is gone at once. Only a picture of it fades, out of reach of whoever looks for such elements in the page.
 * The element must still be in the page.
 */
export function fadeOut(element: HTMLElement, millis: number): void {
  const place = document.createElement("div");
  const picture = element.cloneNode(true) as HTMLElement;
  const copies = [picture, ...picture.querySelectorAll<HTMLElement>("*")];
  for (const [i, original] of [element, ...element.querySelectorAll("*")].entries()) {
    const look = getComputedStyle(original);
    copies[i]!.style.cssText = Array.from(look, (name) => `${name}:${look.getPropertyValue(name)}`).join(";");
  }
  place.inert = true;
  place.attachShadow({ mode: "closed" }).append(picture);
  document.body.append(place);
  picture.style.transition = `opacity ${millis}ms ease`;
  // Measured, so that the fading has a start.
  picture.getBoundingClientRect();
  picture.style.opacity = "0";
  setTimeout(() => place.remove(), millis);
}
