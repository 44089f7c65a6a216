/** What a drag from one part of the editor to another carries. */
export const DragConstants = {
  SOUND: "SOUND",
  COSTUME: "COSTUME",
  SPRITE: "SPRITE",
  CODE: "CODE",
  BACKPACK_SOUND: "BACKPACK_SOUND",
  BACKPACK_COSTUME: "BACKPACK_COSTUME",
  BACKPACK_SPRITE: "BACKPACK_SPRITE",
  BACKPACK_CODE: "BACKPACK_CODE",
} as const;

export type DragType = keyof typeof DragConstants;
