/** Characters that end a line, a script element or a comment in some reader of the text. */
const unsafe = /[<>\u2028\u2029\u007f-\u009f\ufeff]/g;
const escaped = (character: string): string => `\\u${character.charCodeAt(0).toString(16).padStart(4, "0")}`;

/** The only way in which a project's texts come into generated code. */
export const textLiteral = (text: string): string => JSON.stringify(text).replace(unsafe, escaped);

export function literal(value: unknown): string {
  if (typeof value === "string") return textLiteral(value);
  if (typeof value === "number") return value < 0 || Object.is(value, -0) ? `(-${-value})` : String(value);
  if (typeof value === "boolean" || value === null || value === undefined) return String(value);
  // Read as data, so that no member can be more than a member.
  return `JSON.parse(${textLiteral(JSON.stringify(value))})`;
}

/** The member of an object literal; "__proto__" would set the prototype. */
export const member = (name: string, code: string): string =>
  `${name === "__proto__" ? `["__proto__"]` : textLiteral(name)}: ${code}`;
