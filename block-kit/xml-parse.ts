import { element } from "./xml-element.ts";

const entities: Readonly<Record<string, string>> = { amp: "&", lt: "<", gt: ">", quot: '"', apos: "'" };

const decode = (text: string): string =>
  text.replace(/&(?:#x([\da-f]+)|#(\d+)|(\w+));/gi, (whole, hex, decimal, name) => {
    if (name) return entities[name] ?? whole;
    return String.fromCodePoint(Number.parseInt(hex ?? decimal, hex ? 16 : 10));
  });

/** Drawing deeper nesting would bring down the page. Each block of a stack takes two levels. */
export const DEEPEST = 8000;

/**
 * Reads well-formed XML of any depth. The browser's own parser gives up on scripts of some 2500 blocks, since
 * each block lies inside the one before it.
 */
function parseDeepXml(text: string): Element {
  const top = element("xml");
  const open = [top];
  for (const [, comment, closing, name, attributes, alone, content] of text.matchAll(
    /(<!--[\s\S]*?-->|<[?!][^>]*>)|<(\/?)([\w:.-]+)((?:\s+[\w:.-]+\s*=\s*(?:"[^"]*"|'[^']*'))*)\s*(\/?)>|([^<]+)/g,
  )) {
    if (comment) continue;
    const parent = open[open.length - 1];
    if (content !== undefined) parent.append(decode(content));
    else if (closing) open.pop();
    else {
      const child = element(name);
      for (const [, key, quoted] of attributes.matchAll(/([\w:.-]+)\s*=\s*("[^"]*"|'[^']*')/g)) {
        if (!key.startsWith("xmlns")) child.setAttribute(key, decode(quoted.slice(1, -1)));
      }
      parent.append(child);
      if (!alone) open.push(child);
      if (open.length > DEEPEST) throw new Error(`A script of more than ${DEEPEST / 2} blocks cannot be shown`);
    }
  }
  const [root] = top.children;
  root.remove();
  return root;
}

export function textToDom(text: string): Element {
  const page = new DOMParser().parseFromString(text, "text/xml");
  const error = page.querySelector("parsererror");
  if (error?.textContent?.includes("Excessive node nesting")) return parseDeepXml(text);
  if (error || !page.documentElement)
    throw new Error(`The block text is no XML: ${error?.textContent ?? "it is empty"}`);
  return page.documentElement;
}
