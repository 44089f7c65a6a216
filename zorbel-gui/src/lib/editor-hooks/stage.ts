import { operations } from "#widgets/hook-point.ts";

export const stageHooks = {
  /** Turns the stage header of the full screen into a strip that shows while the pointer is over it. */
  hoverBar: operations({ set: (_flag: boolean): void => {} }),
  ...operations({
    /** Fills a list monitor from a file. */
    importList: async (_monitorId: string, _file: File): Promise<void> => {},
  }),
};
