/** Many programs break the letters into lines. */
const PICTURE = /(data:image\/[\w.+-]+;base64,)([A-Za-z\d+/=\s]+)/g;
/** So many letters are read as markup before anybody notices. */
const FEW = 10_000;

/** Reads a drawing. The letters of large pictures come into it afterwards: to look for markup in them takes long. */
export function parseDrawing(text: string): Element {
  const parse = (markup: string) => new DOMParser().parseFromString(markup, "text/xml").documentElement;
  const pictures: string[] = [];
  const name = `photo${Math.random().toString(36).slice(2)}x`;
  const light = text.replace(PICTURE, (whole, start: string, letters: string) =>
    letters.length > FEW ? `${start}${name}${pictures.push(letters) - 1}=` : whole,
  );
  const root = parse(light);
  if (pictures.length === 0) return root;
  // In a style sheet.
  if (root.textContent!.includes(name)) return parse(text);
  const names = new RegExp(`${name}(\\d+)=`, "g");
  for (const element of [root, ...root.querySelectorAll("*")]) {
    for (const attribute of element.attributes) {
      const { value } = attribute;
      if (value.includes(name)) attribute.value = value.replace(names, (_, index) => pictures[Number(index)]!);
    }
  }
  return root;
}
