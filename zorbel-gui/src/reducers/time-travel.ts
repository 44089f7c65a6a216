/*
 * Remembers the year chosen in the Mode menu and offers a selector for each year. As the state
 * holds a single year, exactly one of the selectors is true at a time.
 */
import { action, slice } from "#widgets/slice.ts";
import type { RootState } from "./store.ts";

/** The years of the Mode menu, which dress the editor up. */
export type TimeTravelYear = "NOW" | "2020" | "1990" | "1920" | "220022BC";

export interface TimeTravelState {
  year: TimeTravelYear;
}
const initialState: TimeTravelState = { year: "NOW" };

export const setTimeTravelMode = action("zorbel-gui/time-travel/SET_TIME_TRAVEL", (year: TimeTravelYear) => ({ year }));

export const timeTravelReducer = slice(initialState).on(setTimeTravelMode, (state, { year }) => ({ ...state, year }));

/**
 * Takes the year first and gives back a selector on the root state, so each one below can be used
 * without arguments of its own.
 */
const isYear = (year: TimeTravelYear) => (state: RootState) => state.zorbelGui.timeTravel.year === year;
export const isTimeTravel220022BC = isYear("220022BC");
export const isTimeTravel1920 = isYear("1920");
export const isTimeTravel1990 = isYear("1990");
export const isTimeTravel2020 = isYear("2020");
export const isTimeTravelNow = isYear("NOW");
