/*
 * Builds the sounds of weather, water and fire, mostly from filtered noise. A steady or slowly
 * moving bed of noise gives the body, and `shower` scatters small knocks or bubbles over it. Fixed
 * seeds make the calculated sounds come out the same at each call. Waves comes from the sound bank
 * instead, so callers must await the result.
 */
import { bubble, recorded, rush, shower, thump } from "./noises.ts";
import { curve, filter, mix, noise, room, type Signal, shaped, squeezed, struck } from "./signal.ts";
import { knock } from "./throat.ts";

export const natureSounds: Record<string, () => Signal | Promise<Signal>> = {
  Bubbles: () => shower(1.3, 22, 6, (_, next) => bubble(330 + 800 * next(), 0.045 + 0.05 * next())),
  Eruption: () => {
    // Only the rumble is squeezed. The knocks join afterwards, so the strong drive of 5 does not
    // swallow them.
    const rumble = squeezed(
      shaped(
        filter(noise(2.3, 4), "low", curve([0, 900], [0.5, 300], [2.3, 110]), 0.8),
        curve([0, 0.05], [0.05, 1], [1, 0.8], [2.3, 0.01]),
      ),
      5,
    );
    return mix([0, rumble], [0.05, shower(1.7, 40, 3, (i, next) => knock(250 + 900 * next(), 0.04, i + 1)), 0.35]);
  },
  // The two sines move the volume between 0.1 and 0.9 at unrelated speeds, so the bed flickers
  // without falling silent.
  Fire: () =>
    mix(
      [
        0,
        shaped(
          filter(noise(1.9, 6), "low", 420),
          (time) => 0.5 + 0.25 * Math.sin(8 * time) + 0.15 * Math.sin(21 * time),
        ),
        0.9,
      ],
      [0, shower(1.9, 60, 5, (i, next) => knock(1200 + 4200 * next(), 0.004 + 0.01 * next(), i + 1, 2)), 0.8],
    ),
  // `shower` starts its sounds within 94 percent of the time, so 260 drops in about 2.26 seconds
  // make some 115 a second, dense enough to blur together.
  Rain: () =>
    mix(
      [0, shaped(filter(noise(2.4, 3), "high", 1600), () => 0.22)],
      [0, shower(2.4, 260, 7, (i, next) => knock(1800 + 4200 * next(), 0.005, i + 1, 2)), 0.6],
    ),
  Splash: () =>
    mix(
      [
        0,
        rush(
          0.75,
          [
            [0, 2600],
            [0.2, 1500],
            [0.75, 700],
          ],
          [
            [0, 0.05],
            [0.02, 1],
            [0.2, 0.4],
            [0.75, 0.005],
          ],
          0.5,
        ),
      ],
      [0, thump(110, 0.12), 0.5],
      [0.12, shower(0.5, 16, 4, (_, next) => bubble(500 + 900 * next(), 0.04)), 0.45],
    ),
  Thunder: () => {
    const crack = shaped(filter(noise(0.4, 2), "low", curve([0, 5000], [0.4, 700])), struck(0.002, 0.5));
    // Two low filters in a row cut more steeply than one and leave little volume, hence the gain
    // of 7 in the mix below.
    const roll = shaped(
      filter(filter(noise(2.6, 9), "low", 170), "low", 260),
      (time) => Math.exp(-time * 1.1) * (0.6 + 0.4 * Math.sin(7 * time + 2 * Math.sin(3.3 * time))),
    );
    return squeezed(mix([0, crack, 0.9], [0.05, roll, 7]), 1.6);
  },
  Water: () =>
    mix(
      [0, shaped(filter(noise(2, 3), "band", 1100, 0.5), () => 0.25)],
      [0, shower(2, 110, 4, (_, next) => bubble(350 + 1100 * next(), 0.025 + 0.04 * next())), 0.5],
    ),
  "Water Drop": () => room(mix([0, bubble(900, 0.05)], [0.035, bubble(1500, 0.035), 0.4]), 0.5, 0.4),
  Waves: recorded(122, 60, 3.6),
  // The two bands wander at different speeds, so they don't move in step. The power 0.7 needs a
  // sine that is not negative, so the noises must not outlast the 2.6 seconds.
  Wind: () =>
    shaped(
      mix(
        [
          0,
          filter(noise(2.6, 3), "band", (time) => 520 + 260 * Math.sin(2.1 * time) + 120 * Math.sin(5.3 * time), 4),
          1.2,
        ],
        [0, filter(noise(2.6, 5), "band", (time) => 1150 + 350 * Math.sin(1.7 * time + 1), 7), 0.6],
      ),
      (time) => Math.sin((Math.PI * time) / 2.6) ** 0.7,
    ),
};
