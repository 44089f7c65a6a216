/**
 * `pq-editor://./x` is `http://pq-editor.localhost/x` in the browser: a secure context whose origin is the same at
 * every start. The browser finds the loopback server behind it through its resolver rules.
 */
const SUFFIX = ".localhost";

export function toWebAddress(schemeAddress: string): string {
  return schemeAddress.replace(/^([a-z][a-z0-9-]*):\/\/\.(?=\/|$)/i, (_all, scheme) => `http://${scheme}${SUFFIX}`);
}

export function toSchemeAddress(webAddress: string): string {
  return webAddress.replace(/^http:\/\/(pq-[a-z-]+)\.localhost(?=[/?#]|$)/i, (_all, scheme) => `${scheme}://.`);
}

export function hostOfScheme(scheme: string): string {
  return scheme + SUFFIX;
}

export function schemeOfHost(host: string | undefined): string | null {
  return host?.endsWith(SUFFIX) ? host.slice(0, -SUFFIX.length) : null;
}
