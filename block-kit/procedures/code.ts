/** Kinds of arguments: "s" number or text, "n" number, "b" Boolean. */
export type ArgumentKind = "s" | "n" | "b";
type CodePart = { label: string } | { argument: ArgumentKind };

/**
 * The parts of a procedure code such as "jump %n steps %b". "%s", "%n" and "%b" are arguments at the start or
 * after a blank; a backslash before the percent sign makes it plain text.
 */
export function parseCode(code: string): CodePart[] {
  const parts: CodePart[] = [];
  const addLabel = (text: string) => {
    const label = text.replace(/\\%/g, "%").trim();
    if (label) parts.push({ label });
  };
  let end = 0;
  for (const match of code.matchAll(/(^|\s)%([snb])/g)) {
    addLabel(code.slice(end, match.index));
    parts.push({ argument: match[2] as ArgumentKind });
    end = match.index + match[0].length;
  }
  addLabel(code.slice(end));
  return parts;
}

/** The kinds of the arguments in a code, in order. */
export const argumentKinds = (code: string): ArgumentKind[] =>
  parseCode(code).flatMap((part) => ("argument" in part ? part.argument : []));

/** A code as people read it, with a sign in place of each argument. */
export const readCode = (code: string, sign: string): string =>
  parseCode(code)
    .map((part) => ("label" in part ? part.label : sign))
    .join(" ");

/** A label as it stands in a code: only what would read as an argument, or lose its backslash, gets one more. */
export const escapeLabel = (label: string): string => label.replace(/(?<=^|\s)%(?=[snb])|\\%/g, "\\$&");

/** JSON lists in the attributes of a mutation; a broken one counts as empty. */
export function parseList(text: string | null): string[] {
  try {
    const list: unknown = JSON.parse(text || "[]");
    return Array.isArray(list) ? list.map(String) : [];
  } catch {
    return [];
  }
}
