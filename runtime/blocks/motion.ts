import type { BlockUtility } from "../engine/block-utility.ts";
import type { BlockPackage } from "../engine/scripts.ts";
import type { Bounds } from "../model/host.ts";
import type { Target } from "../model/target.ts";
import { toNumber, toText } from "../util/cast.ts";
import { toDegrees, toRadians } from "../util/numbers.ts";

/** Takes away what sines and cosines leave behind: 10.000000000000002 reads 10. */
export function cleanNumber(value: number): number {
  const whole = Math.round(value);
  return Math.abs(whole - value) < 1e-9 ? whole : value;
}

/** Where a menu of places points to; nothing for a sprite that is missing. */
function placeOf(choice: unknown, { runtime }: BlockUtility): [number, number] | undefined {
  const name = toText(choice);
  const { mouse } = runtime.ioDevices;
  if (name === "_mouse_") return [mouse.getX(), mouse.getY()];
  if (name === "_random_") {
    const { stageWidth, stageHeight } = runtime;
    return [Math.round(stageWidth * (Math.random() - 0.5)), Math.round(stageHeight * (Math.random() - 0.5))];
  }
  const target = runtime.getSpriteTargetByName(name);
  return target && [target.x, target.y];
}

/** Moves evenly from frame to frame; the first call fixes start and end. */
function glide(util: BlockUtility, seconds: number, findEnd: () => [number, number] | undefined): void {
  const { target } = util;
  const frame = util.stackFrame as {
    from?: [number, number];
    to?: [number, number];
    timer?: { timeElapsed(): number };
  };
  if (!frame.to) {
    const to = findEnd();
    if (!to) return;
    frame.from = [target.x, target.y];
    frame.to = to;
  }
  const milliseconds = seconds * 1000;
  if (milliseconds <= 0 || util.waitFor(milliseconds)) {
    target.setXY(...frame.to);
    return;
  }
  const share = frame.timer!.timeElapsed() / milliseconds;
  const [fromX, fromY] = frame.from!;
  const [toX, toY] = frame.to;
  target.setXY(fromX + share * (toX - fromX), fromY + share * (toY - fromY));
}

/** Turns the sprite back from the nearest edge that it touches, and brings it in whole. */
function bounce(target: Target): void {
  const { renderer, stageWidth, stageHeight } = target.runtime;
  if (!renderer || target.drawableID === null) return;
  const { left, right, top, bottom }: Bounds = renderer.getBounds(target.drawableID);
  const halfWidth = stageWidth / 2;
  const halfHeight = stageHeight / 2;
  const distances = {
    left: Math.max(0, halfWidth + left),
    top: Math.max(0, halfHeight - top),
    right: Math.max(0, halfWidth - right),
    bottom: Math.max(0, halfHeight + bottom),
  };
  const nearest = Math.min(...Object.values(distances));
  if (nearest > 0) return;
  const angle = toRadians(90 - target.direction);
  let dx = Math.cos(angle);
  let dy = Math.sin(angle);
  // At least this much away from the edge, or it would creep along it.
  const least = 0.2;
  if (distances.left === nearest) dx = Math.max(least, Math.abs(dx));
  else if (distances.top === nearest) dy = -Math.max(least, Math.abs(dy));
  else if (distances.right === nearest) dx = -Math.max(least, Math.abs(dx));
  else dy = Math.max(least, Math.abs(dy));
  target.setDirection(90 - toDegrees(Math.atan2(dy, dx)));
  const box = renderer.getBounds(target.drawableID);
  const moveX = Math.max(0, -halfWidth - box.left) - Math.max(0, box.right - halfWidth);
  const moveY = Math.max(0, -halfHeight - box.bottom) - Math.max(0, box.top - halfHeight);
  if (moveX !== 0 || moveY !== 0) target.setXY(target.x + moveX, target.y + moveY);
}

export const motionBlocks: BlockPackage = {
  primitives: {
    motion_movesteps({ STEPS }, { target }) {
      const steps = toNumber(STEPS);
      const angle = toRadians(90 - target.direction);
      target.setXY(target.x + steps * Math.cos(angle), target.y + steps * Math.sin(angle));
    },
    motion_turnright: ({ DEGREES }, { target }) => target.setDirection(target.direction + toNumber(DEGREES)),
    motion_turnleft: ({ DEGREES }, { target }) => target.setDirection(target.direction - toNumber(DEGREES)),
    motion_goto({ TO }, util) {
      const place = placeOf(TO, util);
      if (place) util.target.setXY(...place);
    },
    motion_gotoxy: ({ X, Y }, { target }) => target.setXY(toNumber(X), toNumber(Y)),
    motion_glideto: ({ SECS, TO }, util) => glide(util, toNumber(SECS), () => placeOf(TO, util)),
    motion_glidesecstoxy: ({ SECS, X, Y }, util) => glide(util, toNumber(SECS), () => [toNumber(X), toNumber(Y)]),
    motion_pointindirection: ({ DIRECTION }, { target }) => target.setDirection(toNumber(DIRECTION)),
    motion_pointtowards({ TOWARDS }, util) {
      const { target } = util;
      if (TOWARDS === "_random_") {
        target.setDirection(Math.round(Math.random() * 360) - 180);
        return;
      }
      const place = placeOf(TOWARDS, util);
      if (!place) return;
      target.setDirection(90 - toDegrees(Math.atan2(place[1] - target.y, place[0] - target.x)));
    },
    motion_changexby: ({ DX }, { target }) => target.setXY(target.x + toNumber(DX), target.y),
    motion_changeyby: ({ DY }, { target }) => target.setXY(target.x, target.y + toNumber(DY)),
    motion_setx: ({ X }, { target }) => target.setXY(toNumber(X), target.y),
    motion_sety: ({ Y }, { target }) => target.setXY(target.x, toNumber(Y)),
    motion_ifonedgebounce: (_args, { target }) => bounce(target),
    motion_setrotationstyle: ({ STYLE }, { target }) => target.setRotationStyle(STYLE),
    motion_xposition: (_args, { target }) => cleanNumber(target.x),
    motion_yposition: (_args, { target }) => cleanNumber(target.y),
    motion_direction: (_args, { target }) => target.direction,
    // Of old projects; they never did anything here.
    motion_xscroll: () => 0,
    motion_yscroll: () => 0,
  },
};
