/**
 * The one mutable object that everybody outside knows as `ZorbelBlocks`.
 * Add-ons wrap and replace its members while the page runs, so the kit itself reaches them through `kit`
 * at every call. Each section declares its members by `declare module "../kit.ts" { interface Kit { … } }`
 * and puts them on the object in its `install…(kit)` function, which `facade.ts` calls once.
 */
export interface Kit {
  /** The kit's own version. */
  VERSION: string;
}

export const kit = {} as Kit;
