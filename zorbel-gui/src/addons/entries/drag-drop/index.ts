/*
 * Lets files be dropped on parts of the editor and lights up the part that would take them. Each
 * dragover looks up the target anew and arms it, which fades the previous one out and the new one
 * in. A drop disarms first and then hands over the files, except whole projects. At most one
 * target is armed at a time, and disabling the addon disarms it.
 */
import { isProjectFile } from "../../../lib/project/project-upload.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { type DropTarget, findTarget } from "./drop-targets.ts";

/** What shines in a target, beside itself. */
const PARTS = ["stage-selector_header_", "sprite-info_sprite-info_", "monitor_list-body_"]
  .map((name) => `[class^="${name}"]`)
  .join();

/**
 * One animation per element, reused in both directions. The weak keys let elements that have left
 * the page be collected.
 */
const animations = new WeakMap<Element, Animation>();

/** Forth and back from wherever the colour stands. */
function highlight(target: Element, isOn: boolean): void {
  for (const element of [target, ...target.querySelectorAll(PARTS)]) {
    let animation = animations.get(element);
    if (!animation) {
      // An element that was never lit has nothing to fade out.
      if (!isOn) continue;
      animation = element.animate(
        { backgroundColor: "hsla(0, 100%, 77%, 1)" },
        { duration: 250, easing: "ease", fill: "forwards" },
      );
      animations.set(element, animation);
    }
    // A negative rate runs the same animation backwards from its current point, so a fade that is
    // cut short turns round without a jump.
    animation.playbackRate = isOn ? 1 : -1;
    // From the start, it would go backwards from its end.
    if (isOn || animation.currentTime) animation.play();
    else animation.cancel();
  }
}

function userscript({ addon }: AddonPublicAPI): void {
  let armed: DropTarget | null = null;
  const arm = (target: DropTarget | null) => {
    // dragover fires again and again over the same place. Elements are compared, as each lookup
    // makes a new target object.
    if (target?.element === armed?.element) return;
    if (armed) highlight(armed.element, false);
    if (target) highlight(target.element, true);
    armed = target;
  };

  // While a drag goes on, browsers reveal the types but not the files, so only their presence can
  // be checked here.
  const targetOf = ({ dataTransfer, target }: DragEvent) =>
    dataTransfer?.types.includes("Files") ? findTarget(target, addon) : null;
  const handleOver = (event: DragEvent) => {
    const target = targetOf(event);
    arm(target);
    if (!target) return;
    // Without this, the browser would not allow a drop on the element.
    event.preventDefault();
    event.dataTransfer!.dropEffect = "copy";
  };
  const handleLeave = ({ relatedTarget }: DragEvent) => {
    // The pointer has left the window, or the user has given up.
    if (!relatedTarget) arm(null);
  };
  const handleDrop = (event: DragEvent) => {
    const target = targetOf(event);
    // No dragleave follows a drop, so the light has to be put out here, even if nothing is taken.
    arm(null);
    const files = [...(event.dataTransfer?.files ?? [])];
    if (!target || files.length === 0) return;
    // Whole projects are opened by the window, wherever they are dropped.
    const rest = files.filter((file) => !isProjectFile(file));
    // With a project among the files, the event stays unprevented so that the window can still act
    // on it. From "game.zb3" and "a.png", only the picture is handed to the target.
    if (rest.length === files.length) event.preventDefault();
    if (rest.length > 0) target.drop(rest);
  };

  addon.tab.whileEnabled((signal) => {
    document.addEventListener("dragover", handleOver, { signal });
    document.addEventListener("dragleave", handleLeave, { signal });
    document.addEventListener("drop", handleDrop, { signal });
    // The signal removes the listeners, but a target that is lit at that moment has to be put out
    // by hand.
    return () => arm(null);
  });
}

export const resources: AddonResources = { "userscript.js": userscript };
