const PHOTO = /data:(image\/[\w.+-]+);base64,([A-Za-z\d+/=\s]+)/g;
const NAME = /data:image\/[\w.+-]+;photo-(\d+),[^"'\s)<>]*/g;

/** What stands in a drawing's text for the bytes of a photo: nobody reads them, and they would fill every conversation. */
export const photoName = (number: number, type: string, bytes: number): string =>
  `data:${type};photo-${number},${Math.ceil(bytes / 1024)}kB`;

export function foldPhotos(svg: string): string {
  let count = 0;
  return svg.replace(PHOTO, (_photo, type: string, data: string) => photoName(++count, type, (data.length * 3) / 4));
}

/** The whole text again, with the photos of the drawing that it was made from. */
export function unfoldPhotos(text: string, original: () => string): string {
  let photos: string[] | undefined;
  return text.replace(NAME, (name, number: string) => {
    photos ??= [...original().matchAll(PHOTO)].map(([photo]) => photo);
    const photo = photos[Number(number) - 1];
    if (!photo) throw new Error(`This costume has no photo ${name}. Photos stay in the costume that they belong to.`);
    return photo;
  });
}
