/*
 * Checks that one loud level among 600 still reaches the waveform's outline.
 */
import { renderToStaticMarkup } from "react-dom/server";
import { expect, it } from "vitest";
import { Waveform } from "./waveform.tsx";

it("shows a short sound in a long silence, wherever it lies", () => {
  for (const place of [0, 301, 599]) {
    const data = Array.from({ length: 600 }, (_, i) => (i === place ? 1 : 0));
    const heights = renderToStaticMarkup(<Waveform data={data} height={80} width={100} />)
      .match(/(?<=Q\S+ )\S+/g)!
      .map(Number);
    // A level of 1 at height 80 gives 1 * 80 / 2 = 40.
    expect(Math.max(...heights)).toBe(40);
  }
});
