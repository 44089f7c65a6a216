// The archives out of which the packager makes desktop applications. Whoever builds a distribution puts them on two
// mirrors and enters their digests: the packager uses no archive whose digest it does not know.

export const runtimeArchives = {
  /** Each ends in a slash; the file's name follows. */
  mirrors: [] as string[],
  /** File name -> SHA-256 of its bytes, as 64 lower-case hexadecimal digits. */
  digests: {} as Record<string, string>,
};
