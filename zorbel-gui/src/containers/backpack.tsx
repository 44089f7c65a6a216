/** The strip under the tabs that keeps things across projects. */
export function ConnectedBackpack(_props: { host: string | null }) {
  return null;
}
