import { Filter, operations } from "#widgets/hook-point.ts";

export interface FullScreenRoom {
  /** Height of the header, and of what is left free beside it, in pixels. */
  header: number;
  margin: number;
}

export const stageHooks = {
  /** Height of the buttons' row above the stage in the editor, in pixels. */
  headerHeight: new Filter<number, void>(),
  /** What the stage leaves free in full screen. */
  fullScreenRoom: new Filter<FullScreenRoom, void>(),
  ...operations({
    /** Fills a list monitor from a file. */
    importList: async (_monitorId: string, _file: File): Promise<void> => {},
  }),
};
