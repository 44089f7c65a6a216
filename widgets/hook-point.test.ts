/*
 * Pins down what `Filter`, `Chain` and `operations` do when entries fail, are replaced or are
 * taken out. Entries that throw must cost neither the value nor the act, while an error of the act
 * itself must reach the caller. Functions that take an entry out are called late on purpose, to
 * show that they touch only their own entry.
 */
import { describe, expect, it, vi } from "vitest";
import { Chain, Filter, operations } from "./hook-point.ts";

const fail = () => {
  throw new Error("entry");
};

describe("a filter", () => {
  it("runs its entries in the order of their ids and passes over one that fails", () => {
    const filter = new Filter<string, number>();
    const removeFirst = filter.add("first", (value) => `${value}1`);
    filter.add("broken", fail);
    filter.add("second", (value, context) => `${value}${context}`);
    filter.add("first", (value) => `${value}one`);
    // The replaced "first" keeps its place: "-" becomes "-one", "broken" is skipped, and "second"
    // appends the context 2.
    expect(filter.apply("-", 2)).toBe("-one2");
    // Its entry has been replaced under the same id, so this must leave the newer one alone.
    removeFirst();
    expect(filter.apply("-", 2)).toBe("-one2");
    filter.add("before all", (value) => `${value}0`, { first: true });
    expect(filter.apply("-", 2)).toBe("-0one2");
  });
});

describe("a chain", () => {
  it("lets an entry replace the act, and runs the act once when an entry fails", () => {
    const chain = new Chain<string, string>();
    const own = vi.fn(() => "own");
    // It fails after `next`, so the chain falls back on the result that `next` has kept and does
    // not run the act again.
    chain.add("late failure", (_event, next) => {
      next();
      return fail();
    });
    expect(chain.run("x", own)).toBe("own");
    expect(own).toHaveBeenCalledTimes(1);
    chain.add("other", (event) => `instead of ${event}`);
    // "late failure" still runs first; its `next` now leads to "other", which never calls the act.
    expect(chain.run("x", own)).toBe("instead of x");
  });

  it("hands a failure of the act itself to the caller", () => {
    const report = vi.spyOn(console, "error");
    const chain = new Chain<null, void>();
    chain.add("around", (_event, next) => next());
    const own = vi.fn(() => {
      throw new Error("act");
    });
    expect(() => chain.run(null, own)).toThrow("act");
    expect(own).toHaveBeenCalledTimes(1);
    // The error is the same one that `next` threw, so "around" is not blamed for it.
    expect(report).not.toHaveBeenCalled();
  });
});

it("operations belong to the component that provided them last", () => {
  const hooks = operations({ get: (): string => "unmounted", other: (): number => 0 });
  const removeFirst = hooks.provide({ get: () => "first", other: () => 1 });
  // This one gives no `other`, so that call goes on to the earlier provider and yields 1.
  const removeSecond = hooks.provide({ get: () => "second" });
  expect([hooks.get(), hooks.other()]).toEqual(["second", 1]);
  removeSecond();
  expect(hooks.get()).toBe("first");
  removeFirst();
  expect([hooks.get(), hooks.other()]).toEqual(["unmounted", 0]);
});
