/** Frames are compared at this size; finer ones only add noise. */
export const frameWidth = 96;
export const frameHeight = 72;

/** Part of a frame in pixels, from the top left; the far sides do not belong to it. */
export interface Area {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export interface Motion {
  /** 0 to 100. */
  amount: number;
  /** In degrees as sprites have it: 0 is up, 90 right. */
  direction: number;
}

const wholeFrame: Area = { left: 0, top: 0, right: frameWidth, bottom: frameHeight };

/** A pixel counts as moving when it changed by more than the camera's noise. */
const noise = 18;

/** Brightness of each pixel of an RGBA picture. */
export function toGrey(data: Uint8ClampedArray): Float32Array {
  const grey = new Float32Array(data.length / 4);
  for (let i = 0, at = 0; i < grey.length; i++, at += 4) {
    grey[i] = 0.3 * data[at]! + 0.59 * data[at + 1]! + 0.11 * data[at + 2]!;
  }
  return grey;
}

/** How much an area changed between two frames, and which way its edges went. */
export function measureMotion(before: Float32Array, now: Float32Array, area: Area = wholeFrame): Motion {
  const left = Math.max(1, Math.floor(area.left));
  const top = Math.max(1, Math.floor(area.top));
  const right = Math.min(frameWidth - 1, Math.ceil(area.right));
  const bottom = Math.min(frameHeight - 1, Math.ceil(area.bottom));
  let [count, moving, xx, xy, yy, xt, yt] = [0, 0, 0, 0, 0, 0, 0];
  for (let y = top; y < bottom; y++) {
    for (let x = left; x < right; x++) {
      const i = y * frameWidth + x;
      count++;
      const change = now[i]! - before[i]!;
      if (Math.abs(change) < noise) continue;
      moving++;
      const slopeX = (now[i + 1]! - now[i - 1]! + before[i + 1]! - before[i - 1]!) / 4;
      const slopeY =
        (now[i + frameWidth]! - now[i - frameWidth]! + before[i + frameWidth]! - before[i - frameWidth]!) / 4;
      xx += slopeX * slopeX;
      xy += slopeX * slopeY;
      yy += slopeY * slopeY;
      xt += slopeX * change;
      yt += slopeY * change;
    }
  }
  if (moving === 0) return { amount: 0, direction: 0 };
  // The shift that explains the changes best; a little is added so that a single straight edge has an answer too.
  const steady = (xx + yy) * 0.01 + 1e-6;
  const determinant = (xx + steady) * (yy + steady) - xy * xy;
  const shiftX = (-xt * (yy + steady) + yt * xy) / determinant;
  const shiftY = (-yt * (xx + steady) + xt * xy) / determinant;
  return {
    amount: Math.min(100, Math.round((moving / count) * 250)),
    direction: Math.round((Math.atan2(shiftX, -shiftY) * 180) / Math.PI),
  };
}
