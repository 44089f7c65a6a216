/** Gives an extension the runtime's `Zorbel` as its own name. */
export function wrapExtensionSource(source: string): string {
  // A comment in the last line would swallow the end.
  const isSafe = !source.slice(source.lastIndexOf("\n") + 1).includes("//");
  return `(function(Zorbel) { ${source}${isSafe ? "" : "\n"} })(Zorbel);`;
}

export async function fetchExtensionSource(url: string): Promise<string> {
  const response = await fetch(url);
  if (!response.ok) throw new Error(`HTTP error! status: ${response.status}`);
  return response.text();
}
