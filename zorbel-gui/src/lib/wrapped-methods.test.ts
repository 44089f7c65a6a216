/*
 * Wraps a small class and one of its objects to check the order of steps, how they end and what is
 * left afterwards.
 */
import { expect, test } from "vitest";
import { wrapMethod } from "./wrapped-methods.ts";

class Bell {
  ring(times: number): string {
    return "ding ".repeat(times);
  }
}

test.each([
  [0, 1, 2],
  [2, 0, 1],
  [1, 2, 0],
])("a method is what it was when its steps have ended in the order %i, %i, %i", (...order) => {
  const { ring } = Bell.prototype;
  const bell = new Bell();
  for (const owner of [Bell.prototype, bell]) {
    const ends = [1, 3, 2].map((place) =>
      wrapMethod(owner, "ring", (next, times) => `${place}${next(times + 1)}`, place),
    );
    // The places run 3, 2, 1, and each step adds one to times: 0 becomes 3.
    expect(bell.ring(0)).toBe("321ding ding ding ");
    for (const [i, place] of order.entries()) {
      ends[place]!();
      // Each step that is left gives a digit and one "ding ": with two left, 2 + 5 * 2 = 12.
      expect(bell.ring(0)).toHaveLength(2 - i + 5 * (2 - i));
    }
    expect([Bell.prototype.ring, Object.keys(bell)]).toEqual([ring, []]);
  }
});

test("steps around one object follow its class, and leave alone what others have put around them", () => {
  const bell = new Bell();
  const end = wrapMethod(bell, "ring", (next, times) => `${next(times)}!`);
  const endOfClass = wrapMethod(Bell.prototype, "ring", () => "dong");
  expect(bell.ring(1)).toBe("dong!");
  endOfClass();
  const { ring } = bell;
  bell.ring = (times) => `(${ring.call(bell, times)})`;
  // The function assigned above stays, and the emptied wrapper within it just passes calls on.
  end();
  expect(bell.ring(1)).toBe("(ding )");
  // This step goes into that same wrapper, so it trims inside the parentheses.
  wrapMethod(bell, "ring", (next, times) => next(times).trim());
  expect(bell.ring(1)).toBe("(ding)");
});
