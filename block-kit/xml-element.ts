const XHTML = "http://www.w3.org/1999/xhtml";

/** Elements belong to a document of their own: in the page's, attributes such as `blockInfo` would lose their capitals. */
let page: Document | null = null;
const xmlPage = () => (page ??= document.implementation.createDocument(XHTML, "xml", null));

export function element(name: string, attributes: Record<string, unknown> = {}): Element {
  const made = xmlPage().createElementNS(XHTML, name);
  for (const [key, value] of Object.entries(attributes)) {
    if (value !== undefined && value !== null) made.setAttribute(key, String(value));
  }
  return made;
}

/** A copy in our document and namespace; elements from the page or from foreign texts become like our own. */
export function copyOf(source: Element): Element {
  const copy = element(source.localName);
  for (const { name, value } of source.attributes) {
    // The page has taken the capital from this one name.
    if (!name.startsWith("xmlns")) copy.setAttribute(name === "blockinfo" ? "blockInfo" : name, value);
  }
  for (const child of source.childNodes) {
    if (child instanceof Element) copy.append(copyOf(child));
    else if (child.nodeType === Node.TEXT_NODE) copy.append(child.textContent ?? "");
  }
  return copy;
}
