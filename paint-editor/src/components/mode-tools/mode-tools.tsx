/** The options of the current tool. */
export const ModeTools = () => null;
