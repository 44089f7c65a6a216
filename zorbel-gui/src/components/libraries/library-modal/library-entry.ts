import type { IntlShape } from "react-intl";
import type { LibraryMessage } from "../../../lib/libraries/extensions/index.ts";
import type { LibraryIcon, LibraryItemProps } from "../library-item/library-item.tsx";

type LibraryText = string | LibraryMessage;

/** Members that the card shows as they are. */
const details = [
  "bluetoothRequired",
  "collaborator",
  "credits",
  "disabled",
  "docsURI",
  "extensionId",
  "featured",
  "hidden",
  "href",
  "incompatibleWithZorbel",
  "insetIconURL",
  "internetConnectionRequired",
  "samples",
] as const satisfies (keyof LibraryItemProps)[];
type CardDetails = Pick<LibraryItemProps, (typeof details)[number]>;

/** What the items of all libraries may have. */
export interface LibraryEntry extends CardDetails {
  name: LibraryText;
  description?: LibraryText;
  tags?: readonly string[];
  /** Names the card where the name does not. */
  key?: string;
  md5ext?: string;
  rawURL?: string;
  /** Pictures that run past while the pointer is over the card; the first one is the card's. */
  costumes?: readonly LibraryIcon[];
}

export const keyOf = ({ key, name, rawURL }: LibraryEntry): string =>
  key ?? (typeof name === "string" ? name : (rawURL ?? String(name.id)));

export const textFor = (text: LibraryText, intl: IntlShape): string =>
  typeof text === "string" ? text : intl.formatMessage(text, text.values);

/** All that the search looks at. */
export const searchText = ({ description, name, tags = [] }: LibraryEntry, intl: IntlShape): string =>
  [...tags, textFor(name, intl), ...(description ? [textFor(description, intl)] : [])].join("\n");

export const cardDetails = (item: LibraryEntry): CardDetails =>
  Object.fromEntries(details.map((name) => [name, item[name]]));
