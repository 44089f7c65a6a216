import { fromBase64 } from "./base64.ts";

/** Whether an address holds its content itself. Browsers overlook capitals, blanks before it and line ends inside. */
export const isDataAddress = (url: string): boolean =>
  /^[\0-\x20]*d[\t\n\r]*a[\t\n\r]*t[\t\n\r]*a[\t\n\r]*:/i.test(url);

/** The text in such an address, or its beginning. Throws when it is none. */
export function readDataAddress(url: string, longest = Infinity): string {
  const comma = url.indexOf(",");
  if (comma < 0) throw new Error("There is nothing in this address.");
  const isBase64 = /;\s*base64\s*$/i.test(url.slice(0, comma));
  let content = url.slice(comma + 1);
  if (content.length > longest) {
    // Where the letter stands that may have been cut in two.
    const end = isBase64 ? /\s.*/s : /(?:%[c-f][\da-f](?:%[89ab][\da-f]){0,3})?(?:%[\da-f]?)?$/i;
    content = content.slice(0, longest - (longest % 4)).replace(end, "");
  }
  if (isBase64) return new TextDecoder().decode(fromBase64(content));
  // Written by hand, it may hold a "%" that stands for itself.
  return decodeURIComponent(content.replace(/%(?![\da-f]{2})/gi, "%25"));
}
