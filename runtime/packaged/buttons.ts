/*
 * Builds the control buttons as focusable images with inline SVG pictures and hands them to the
 * scaffolding, or puts a full screen button straight on the page. `addButtons` reads which
 * controls are enabled, and `button` ties mouse and keys to one callback. Clicks only ask the
 * scaffolding, vm or browser for a change. How the flag, pause and full screen buttons look
 * follows from the events that come back, so it also fits changes that began elsewhere.
 */
import type { Scaffolding } from "./scaffolding.ts";
import type { PageOptions, PageSettings } from "./settings.ts";

/**
 * The markup is percent-encoded because a `#`, as in the colours, would otherwise end the data and
 * begin a URL fragment.
 */
const picture = (content: string, box = 16): string =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${box} ${box}">${content}</svg>`)}`;

const flag = picture(
  '<path d="M2 1v14" stroke="#45993d" stroke-width="2" stroke-linecap="round"/><path d="M3 2c4-2 6 2 11 0v7c-5 2-7-2-11 0z" fill="#4cbf56" stroke="#45993d" stroke-linejoin="round"/>',
);
const stop = picture('<path d="M5 1h6l4 4v6l-4 4H5l-4-4V5z" fill="#ec5959" stroke="#b84848" stroke-linejoin="round"/>');
const play = picture('<path d="M4 2l10 6-10 6z" fill="#ffae00"/>');
const pause = picture('<path d="M3 2h4v12H3zM9 2h4v12H9z" fill="#ffae00"/>');
/**
 * In full screen the corners of the four angles lie near the middle, at 6 and 10; otherwise they
 * lie at the edges, at 2 and 14.
 */
const arrows = (colour: string, isFull: boolean) =>
  picture(
    `<path d="${isFull ? "M6 2v4H2M10 2v4h4M6 14v-4H2M10 14v-4h4" : "M2 6V2h4M14 6V2h-4M2 10v4h4M14 10v4h-4"}" fill="none" stroke="${colour}" stroke-width="2"/>`,
  );

function button(className: string, title: string, src: string, onClick: () => void): HTMLImageElement {
  const image = document.createElement("img");
  Object.assign(image, {
    className: `control-button ${className}`,
    src,
    title,
    alt: title,
    draggable: false,
    tabIndex: 0,
  });
  image.onclick = onClick;
  // A click leaves the keys to the project.
  image.onmousedown = (event) => event.preventDefault();
  // An image does not turn key presses into clicks as a real button does. Stopping the event here
  // keeps the key from listeners further up the page, and preventing the default keeps the space
  // bar from scrolling.
  image.onkeydown = (event) => {
    if (event.key !== "Enter" && event.key !== " ") return;
    event.stopPropagation();
    event.preventDefault();
    onClick();
    // The next keys are for the project; the tab key goes on from here.
    image.blur();
  };
  return image;
}

/** The buttons above the stage that the packager was asked for. */
export function addButtons(scaffolding: Scaffolding, { colours, options: { controls } }: PageSettings): void {
  const { runtime, vm } = scaffolding;
  const add = (element: HTMLImageElement) => scaffolding.addControlButton({ element, where: "top-left" });
  if (controls.greenFlag.enabled) {
    const element = button("control-button-highlight green-flag-button", "Go", flag, () => scaffolding.greenFlag());
    runtime.on("PROJECT_RUN_START", () => element.classList.add("active"));
    runtime.on("PROJECT_RUN_STOP", () => element.classList.remove("active"));
    add(element);
  }
  if (controls.pause.enabled) {
    const element = button("control-button-highlight pause-button", "Pause", pause, () => vm.setPaused(!vm.isPaused()));
    // Asks the vm for its state instead of flipping the picture, so one function serves both
    // events.
    const show = () => {
      const isPaused = vm.isPaused();
      element.src = isPaused ? play : pause;
      element.title = element.alt = isPaused ? "Resume" : "Pause";
    };
    runtime.on("RUNTIME_PAUSED", show);
    runtime.on("RUNTIME_UNPAUSED", show);
    add(element);
  }
  if (controls.stopAll.enabled) {
    add(button("control-button-highlight stop-all-button", "Stop", stop, () => scaffolding.stopAll()));
  }
  // Browsers report false here where full screen is not allowed, such as in a frame without that
  // permission.
  if (controls.fullscreen.enabled && document.fullscreenEnabled) {
    addFullScreenButton(scaffolding, controls, colours.foreground);
  }
}

function addFullScreenButton(scaffolding: Scaffolding, controls: PageOptions["controls"], foreground: string): void {
  const isInBar = controls.greenFlag.enabled || controls.stopAll.enabled;
  const colour = isInBar ? "#575E75" : foreground;
  const toggle = () => {
    if (document.fullscreenElement) void document.exitFullscreen();
    else void document.body.requestFullscreen();
  };
  const element = button("fullscreen-button", "Full screen", arrows(colour, false), toggle);
  // Also fires when the user leaves with the Escape key, which never passes through `toggle`.
  document.addEventListener("fullscreenchange", () => {
    const isFull = document.fullscreenElement !== null;
    document.body.classList.toggle("is-fullscreen", isFull);
    element.src = arrows(colour, isFull);
  });
  if (isInBar) scaffolding.addControlButton({ element, where: "top-right" });
  else {
    // Replaces both classes that `button` has set, so no style of the bar's buttons applies.
    element.className = "standalone-fullscreen-button";
    document.body.append(element);
  }
}
