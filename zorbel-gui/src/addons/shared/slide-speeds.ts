/** How long something takes to slide in or out, in seconds, by the setting that users choose it with. */
export const slideSpeeds: Readonly<Record<string, number>> = { none: 0, short: 0.2, default: 0.3, long: 0.5 };
