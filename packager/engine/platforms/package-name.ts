const forbidden = "/ \\ : * ? < > |".split(" ");

/** Names of folders and programs have to work on all systems, and must not lead elsewhere. */
export function validatePackageName(name: string): void {
  if (forbidden.some((mark) => name.includes(mark))) {
    throw new Error(`Invalid package name: ${name}. It must not use the characters: ${forbidden.join(" ")}`);
  }
  if (/^\s*\.{0,2}\s*$/.test(name)) throw new Error(`Invalid package name: ${name}. It must have letters.`);
}
