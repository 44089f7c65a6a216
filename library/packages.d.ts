// What is used of packages that come without types.

declare module "opentype.js" {
  interface Path {
    toPathData(decimals: number): string;
  }
  interface Font {
    getPath(text: string, x: number, y: number, size: number): Path;
  }
  const opentype: { parse(bytes: ArrayBuffer): Font };
  export default opentype;
}

declare module "jsfxr" {
  interface Definition {
    sample_size: number;
  }
  export const jsfxr: {
    sfxr: { generate(preset: string, options: { sample_size: number; sound_vol: number }): Definition };
    /**
     * Typed as a constructor, so `new` is required: it takes the Definition that `generate`
     * returns, and `getRawBuffer` then hands over the samples as plain numbers under `normalized`.
     */
    SoundEffect: new (definition: Definition) => { getRawBuffer(): { normalized: number[] } };
  };
}
