import { newId } from "../util/ids.ts";

/** A comment of the code area; it hangs at a block when it has a `blockId`. */
export class Comment {
  id: string;
  blockId: string | null;
  text: string;
  x: number | null;
  y: number | null;
  width: number;
  height: number;
  minimized: boolean;

  constructor(
    id: string | null,
    blockId: string | null,
    text: string,
    x: number | null,
    y: number | null,
    width: number,
    height: number,
    minimized: boolean,
  ) {
    this.id = id || newId();
    this.blockId = blockId;
    this.text = text;
    this.x = x;
    this.y = y;
    this.width = width;
    this.height = height;
    this.minimized = minimized;
  }
}
