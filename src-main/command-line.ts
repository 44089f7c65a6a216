export interface CommandLine {
  /** Paths and addresses. */
  projects: string[];
  fullscreen: boolean;
}

/** Arguments that begin with "-" and are not known here are meant for somebody else. */
export function parseCommandLine(argv: string[]): CommandLine {
  return {
    projects: argv.filter((text) => text !== "" && !text.startsWith("-")),
    fullscreen: argv.includes("--fullscreen"),
  };
}

/** Name of the distribution. */
export const distribution = process.env.PQ_DIST_ID ?? "";
