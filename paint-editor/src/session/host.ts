import type { CanvasTheme } from "../canvas/theme.ts";
import type { CostumeImage } from "../components/canvas/paper-canvas.tsx";
import type { CustomFont } from "../store/fonts.ts";

interface Size {
  width: number;
  height: number;
}

/** What the program around the paint editor hands in. */
export interface PaintHost extends CostumeImage {
  name?: string;
  /** Another costume is chosen and about to be handed in. Until then nobody can change this one. */
  isOutdated?: boolean;
  /** The stage size. */
  width?: number;
  height?: number;
  /** The art board's size in units of the stage, for a costume that needs another one. A new size needs a new image. */
  artBoard?: Size;
  /** Tells how much room the editor has beside the stage, if that is not the page's own width. */
  pageWidth?: number;
  rtl?: boolean;
  /** The language of the interface. The formatter of texts can have another one, by which it writes numbers. */
  locale?: string;
  theme?: CanvasTheme;
  customFonts?: CustomFont[];
  /** Embeds the fonts that an SVG needs, for turning it or a part of it into a bitmap. */
  fontInlineFn?(svg: string): string | Promise<string>;
  /**
   * Receives every new version of the costume: SVG text, or pixels of which two make a unit of the stage. It can come a
   * moment after the edit, so `imageId` tells which costume it belongs to.
   */
  onUpdateImage(
    isVector: boolean,
    image: string | ImageData,
    rotationCenterX: number,
    rotationCenterY: number,
    imageId: string | undefined,
  ): void;
  /** There are steps from before the costume was opened again: others draw in it as well, or the user was elsewhere. */
  hasEarlierSteps?: boolean;
  /** Takes back the last of them, also when the costume is still being opened. It is handed in anew. */
  onUndoEarlier?(): void;
  /** The same for steps that were undone. They can be done again until something is drawn. */
  hasLaterSteps?: boolean;
  onRedoLater?(): void;
  /** The editor closes. All edits are reported, and its steps can be read for the last time. */
  onClose?(): void;
  onUpdateName(name: string): void;
  /** Whether plain keys are for the project now. */
  isPlaying?(): boolean;
  onManageFonts?(): void;
}

export const stageOf = ({ width = 480, height = 360 }: PaintHost): Size => ({ width, height });
export const artBoardOf = (host: PaintHost): Size => host.artBoard ?? stageOf(host);
