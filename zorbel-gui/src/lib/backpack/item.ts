import type { Costume } from "#runtime/model/records.ts";
import { DragConstants, type DragType } from "../drag/drag-constants.ts";

export type BackpackItemType = "costume" | "sound" | "sprite" | "script";

/** What a store of backpack items receives. */
export interface BackpackItem {
  type: BackpackItemType;
  name: string;
  mime: string;
  /** The content and a PNG picture of it, in base64. */
  body: string;
  thumbnail: string;
  /** What the file of a costume does not tell. Services keep none of it. */
  costume?: Pick<Costume, "bitmapResolution" | "rotationCenterX" | "rotationCenterY">;
}

/** What a store gives back, the strip shows and a drag carries. */
export interface ListedBackpackItem extends Pick<BackpackItem, "type" | "name" | "mime" | "costume"> {
  id: string;
  thumbnailUrl: string;
  /** Costumes and sounds: the file name under which the editor's storage has the asset. */
  body?: string;
  /** Scripts and sprites: an address that answers with the content. */
  bodyUrl?: string;
}

/** The costume of an item, to be added under the file name in its `body`. */
export const costumeOfItem = ({ name, costume }: Pick<BackpackItem, "name" | "costume">): Partial<Costume> => ({
  ...costume,
  name,
});

export const backpackDragTypes: Record<BackpackItemType, DragType> = {
  costume: DragConstants.BACKPACK_COSTUME,
  sound: DragConstants.BACKPACK_SOUND,
  sprite: DragConstants.BACKPACK_SPRITE,
  script: DragConstants.BACKPACK_CODE,
};
