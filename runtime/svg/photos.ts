/** Many programs break the letters into lines. */
const PICTURE = /(data:image\/[\w.+-]+;base64,)([A-Za-z\d+/=\s]+)/g;
/** So many letters are read as markup before anybody notices. */
const FEW = 10_000;

/** Drawings are only that long when they hold photos. The web engine reads these again wherever and whenever it shows one. */
export const holdsPhotos = (drawing: string): boolean => drawing.length > 1 << 20;

/**
 * Lets `act` change a drawing that has short names in place of the letters of large pictures, and puts these back. They can
 * hold no markup.
 */
export function withoutPhotos(text: string, act: (light: string) => string): string {
  const photos: string[] = [];
  // No drawing can know it.
  const mark = `photo${Math.random().toString(36).slice(2)}x`;
  const light = text.replace(PICTURE, (whole, start: string, letters: string) =>
    letters.length > FEW ? `${start}${mark}${photos.push(letters.replace(/\s+/g, "")) - 1}=` : whole,
  );
  if (photos.length === 0) return act(text);
  return act(light).replace(new RegExp(`${mark}(\\d+)=`, "g"), (_, index) => photos[Number(index)]!);
}
