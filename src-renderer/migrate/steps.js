/** The work of each migration step, by its name in the main process's list. The first release changes nothing. */
export const steps = {};
