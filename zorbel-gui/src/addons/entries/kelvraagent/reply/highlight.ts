/**
 * Cuts code into coloured pieces with one pattern and no real parser. The pattern finds tokens,
 * classifyCodeToken names each by its first characters, and highlightCode fills the gaps between
 * matches with parts that have no kind. Joined again, the parts always give the code unchanged.
 */
export const codeTokenPattern =
  /\/\/[^\n]*|\/\*[\s\S]*?(?:\*\/|$)|"(?:\\.|[^"\\])*"|'(?:\\.|[^'\\])*'|`(?:\\.|[^`\\])*`|[A-Za-z_$][\w$]*(?=\s*\()|[A-Za-z_$][\w$]*|\d+(?:\.\d+)?|[{}[\]().,;:+\-*/%=<>!&|?]+/g;

export const codeKeywords: ReadonlySet<string> = new Set(
  `as async await break case catch class const continue default delete do else export extends false finally for from
  function if import in instanceof let new null of return switch this throw true try type typeof undefined var void while
  yield`.split(/\s+/),
);

export type TokenClass =
  "syntaxComment" | "syntaxString" | "syntaxNumber" | "syntaxKeyword" | "syntaxIdentifier" | "syntaxPunctuation";

/**
 * Keywords are tested before identifiers, since a word such as "const" would pass for both.
 */
export function classifyCodeToken(token: string): TokenClass {
  if (/^\/[/*]/.test(token)) return "syntaxComment";
  if (/^["'`]/.test(token)) return "syntaxString";
  if (/^\d/.test(token)) return "syntaxNumber";
  if (codeKeywords.has(token)) return "syntaxKeyword";
  return /^[A-Za-z_$]/.test(token) ? "syntaxIdentifier" : "syntaxPunctuation";
}

/** Longer code stays in one colour, since some texts would take the pattern too long. */
const LONGEST = 10_000;

export interface CodePart {
  text: string;
  kind?: TokenClass;
}

/** Code with the colours of its parts. */
export function highlightCode(code: string): CodePart[] {
  if (code.length > LONGEST) return [{ text: code }];
  const parts: CodePart[] = [];
  let end = 0;
  for (const { 0: text, index } of code.matchAll(codeTokenPattern)) {
    // What the pattern skips, mostly spaces, is kept uncoloured: "let x" gives "let", " " and "x".
    if (index > end) parts.push({ text: code.slice(end, index) });
    parts.push({ text, kind: classifyCodeToken(text) });
    end = index + text.length;
  }
  if (end < code.length) parts.push({ text: code.slice(end) });
  return parts;
}
