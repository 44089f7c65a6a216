import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";

const COLOUR = "#ffff80";
const STEP = 200;
const STEPS = 4;

/** Ends the flash that runs. */
let endFlash = () => {};

/** Makes a block flash twice. Only one block of the page flashes at a time. */
export function flashBlock(block: BlockSvg): void {
  endFlash();
  const { style } = block.svgPath_;
  const light = (isOn: boolean) => {
    style.fill = isOn ? COLOUR : "";
    // Some add-ons make blocks see-through.
    style.opacity = isOn ? "1" : "";
  };
  let timer = 0;
  let step = 0;
  const goOn = () => {
    light(step % 2 === 0);
    step++;
    if (step < STEPS) timer = window.setTimeout(goOn, STEP);
  };
  endFlash = () => {
    clearTimeout(timer);
    light(false);
  };
  goOn();
}
