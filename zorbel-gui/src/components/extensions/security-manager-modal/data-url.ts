/** The contents of a data: address as text; the address itself when they cannot be read. */
export function decodeDataURL(url: string): string {
  const comma = url.indexOf(",");
  if (comma < 0) return url;
  const payload = url.slice(comma + 1);
  try {
    // Base64 shows one character for each byte.
    return url.slice(0, comma).endsWith(";base64") ? atob(payload) : decodeURIComponent(payload);
  } catch {
    return url;
  }
}
