/*
 * Defines the sources of extensions and decides which one an item belongs to. `sourceOf` settles
 * it from the id or the tags when an item is normalized, and `matchesSource` then compares that
 * result with the user's choice. The table's order ranks the tags, while `extensionSourceOrder`
 * lists the choices, so a new source needs a row in the first and, to be chosen on its own, an
 * entry in the second.
 */
import type { MessageDescriptor } from "react-intl";
import type { ExtensionLibraryItem } from "./index.ts";

interface SourceRow {
  label: MessageDescriptor;
  /** Names the colour of the label on cards. */
  tone: string;
  /** Marks the items that come from there. */
  tag?: string;
}

const description = "Where extensions come from";

/** Where extensions come from, in the order in which their tags are looked for. */
const sources = {
  all: { label: { id: "pq.extensionLibrary.source.all", defaultMessage: "All", description }, tone: "Other" },
  zorbel: {
    label: { id: "pq.extensionLibrary.source.zorbel", defaultMessage: "Official Zorbel", description },
    tone: "Zorbel",
    tag: "zorbel",
  },
  kelvra: {
    label: { id: "pq.extensionLibrary.source.kelvra", defaultMessage: "Kelvra", description },
    tone: "Kelvra",
    tag: "kelvrix",
  },
  astra: {
    label: { id: "pq.extensionLibrary.source.astra", defaultMessage: "AstraEditor", description },
    tone: "Astra",
    tag: "astra",
  },
  pm: {
    label: { id: "pq.extensionLibrary.source.pm", defaultMessage: "PrismMod", description },
    tone: "Pm",
    tag: "pm",
  },
  holver: {
    label: { id: "pq.extensionLibrary.source.holver", defaultMessage: "Holver", description },
    tone: "Holver",
    tag: "holver",
  },
  quillon: {
    label: { id: "pq.extensionLibrary.source.quillon", defaultMessage: "Quillon", description },
    tone: "Quillon",
    tag: "ql",
  },
  pq: { label: { id: "pq.extensionLibrary.source.pq", defaultMessage: "Pellora", description }, tone: "Pq", tag: "pq" },
  vantle: {
    label: { id: "pq.extensionLibrary.source.vantle", defaultMessage: "Vantle", description },
    tone: "Other",
    tag: "vantle",
  },
  other: { label: { id: "pq.extensionLibrary.source.other", defaultMessage: "Other", description }, tone: "Other" },
  custom: { label: { id: "pq.extensionLibrary.source.custom", defaultMessage: "Custom", description }, tone: "Custom" },
  special: {
    label: { id: "pq.extensionLibrary.source.builtin", defaultMessage: "Built-in", description },
    tone: "Special",
  },
} satisfies Record<string, SourceRow>;

export type ExtensionSource = keyof typeof sources;
/**
 * The wide type makes `tag` optional on each row, so `sourceOf` can read it from rows that have
 * none.
 */
export const extensionSources: Readonly<Record<ExtensionSource, SourceRow>> = sources;

/** Those that the user can choose among. */
export const extensionSourceOrder: readonly ExtensionSource[] = [
  "all",
  "zorbel",
  "kelvra",
  "pq",
  "pm",
  "holver",
  "quillon",
  "astra",
  "vantle",
  "other",
];

export function sourceOf({ extensionId, tags = [] }: Pick<ExtensionLibraryItem, "extensionId" | "tags">) {
  // The special ids go before the tags: the custom loader is tagged "pq" and would otherwise be
  // counted under Pellora.
  if (extensionId === "custom_extension") return "custom";
  if (extensionId.startsWith("vantle_")) return "vantle";
  if (extensionId === "procedures_enable_return") return "special";
  // Rows are tried from the top, so an item tagged both "zorbel" and "pq" is Zorbel's in whatever
  // order it lists them.
  const found = Object.entries(extensionSources).find(([, { tag }]) => tag !== undefined && tags.includes(tag));
  return (found?.[0] ?? "other") as ExtensionSource;
}

/** Whether an item of one source shows when the user has chosen another. Vantle has a list of its own. */
export function matchesSource(source: ExtensionSource, chosen: ExtensionSource): boolean {
  if (chosen === "all") return source !== "vantle";
  // "custom" and "special" are not among the choices, so they show under "other" and would have no
  // section without this.
  return source === chosen || (chosen === "other" && !extensionSourceOrder.includes(source));
}
