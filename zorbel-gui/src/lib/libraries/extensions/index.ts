/*
 * Supplies the catalogue of extensions that the editor offers itself, plus three variants of a
 * card for the online gallery. `device` builds on `zorbel`, which spreads the extra fields last,
 * so a more specific entry wins over defaults such as tags and icons. The list and the cards are
 * made once as the module loads, so `addresses` has to be complete by then. Message descriptors
 * stay unformatted here; listing.ts resolves them and derives source, keys and flags from ids,
 * tags and addresses.
 */
import type { MessageDescriptor } from "react-intl";
import { addresses } from "#distribution/product.ts";
import { fixedText } from "../../fixed-text.ts";

/** A text of the library, with the values that its wording names. */
export type LibraryMessage = MessageDescriptor & { values?: Record<string, string> };

/** Who made an extension: a name, with a page where there is one. */
export type Credit = string | { name: string; link: string };

/** An extension on offer, be it built in or from an online gallery. */
export interface ExtensionLibraryItem {
  /**
   * A plain text is looked up in `nameTranslations`, while a descriptor goes through intl. The
   * import queue takes only a plain text as display name and falls back to `extensionId` for a
   * descriptor, so the Pen extension is queued as "pen".
   */
  name: string | LibraryMessage;
  /** Language code to text, for an item whose `name` is a plain text. */
  nameTranslations?: Record<string, string>;
  description: string | LibraryMessage;
  descriptionTranslations?: Record<string, string>;
  /**
   * Steers more than loading: "custom_extension", "procedures_enable_return" and the prefix
   * "vantle_" each choose a source and a behaviour of their own. Without `extensionURL` favourites
   * are remembered by it too, so a renamed id no longer matches a remembered one.
   */
  extensionId: string;
  /** Where the code is; absent when the runtime has it. */
  extensionURL?: string;
  iconURL?: string;
  insetIconURL?: string;
  /**
   * Decides the source, by the order of the table in sources.ts and not the order here, and feeds
   * the search. An item with no known tag, such as ExtFind, falls under "other".
   */
  tags?: string[];
  featured?: boolean;
  collaborator?: string;
  /**
   * Takes the item out of batch selection; left out, it counts as false.
   */
  disabled?: boolean;
  /** The card is a link and installs nothing. */
  href?: string;
  /**
   * Left out, the item counts as compatible. When true, the card gets a badge and the `compatible`
   * filter drops the item.
   */
  incompatibleWithZorbel?: boolean;
  bluetoothRequired?: boolean;
  internetConnectionRequired?: boolean;
  /** It can do nothing without this one. Null: nobody has set it, so the extension is not offered. */
  server?: string | null;
  launchPeripheralConnectionFlow?: boolean;
  /** The connection dialog takes the first device that it finds. */
  useAutoScan?: boolean;
  connectionIconURL?: string;
  connectionSmallIconURL?: string;
  /**
   * Set by `device` only together with `useAutoScan`, as for boost and wedo2.
   */
  connectionTipIconURL?: string;
  connectingMessage?: MessageDescriptor;
  /**
   * `device` joins the help address and a page name as they are, so that address has to bring its
   * own separator. The page can differ from the id: wedo2 has the page "wedo". Without a help
   * address the field is absent.
   */
  helpLink?: string;
  /**
   * The names can be searched for, the links cannot.
   */
  credits?: Credit[];
  docsURI?: string;
  samples?: { href: string; text: string }[];
  /** The id of an extension of Vantle, whose address has to be asked for. */
  vantleId?: string;
}

/**
 * The ids are the keys by which translations are found, so changing one leaves users with the
 * default wording. `{site}` in the gallery texts is filled by `galleryEntry`, and a new
 * placeholder needs a value there too.
 */
const messages = {
  musicName: { id: "gui.extension.music.name", defaultMessage: "Music" },
  musicDescription: { id: "gui.extension.music.description", defaultMessage: "Play instruments and drums." },
  penName: { id: "gui.extension.pen.name", defaultMessage: "Pen" },
  penDescription: { id: "gui.extension.pen.description", defaultMessage: "Draw with your sprites." },
  videoName: { id: "gui.extension.videosensing.name", defaultMessage: "Video Sensing" },
  videoDescription: { id: "gui.extension.videosensing.description", defaultMessage: "Sense motion with the camera." },
  speechName: { id: "gui.extension.text2speech.name", defaultMessage: "Text to Speech" },
  speechDescription: { id: "gui.extension.text2speech.description", defaultMessage: "Make your projects talk." },
  translateName: { id: "gui.extension.translate.name", defaultMessage: "Translate" },
  translateDescription: {
    id: "gui.extension.translate.description",
    defaultMessage: "Translate text into many languages.",
  },
  makeyDescription: { id: "gui.extension.makeymakey.description", defaultMessage: "Make anything into a key." },
  microbitDescription: {
    id: "gui.extension.microbit.description",
    defaultMessage: "Connect your projects with the world.",
  },
  microbitConnecting: { id: "gui.extension.microbit.connectingMessage", defaultMessage: "Connecting" },
  ev3Description: { id: "gui.extension.ev3.description", defaultMessage: "Build interactive robots and more." },
  ev3Connecting: {
    id: "gui.extension.ev3.connectingMessage",
    defaultMessage: "Connecting. Make sure the pin on your EV3 is set to 1234.",
  },
  boostDescription: { id: "gui.extension.boost.description", defaultMessage: "Bring robotic creations to life." },
  boostConnecting: { id: "gui.extension.boost.connectingMessage", defaultMessage: "Connecting" },
  wedoDescription: { id: "gui.extension.wedo2.description", defaultMessage: "Build with motors and sensors." },
  wedoConnecting: { id: "gui.extension.wedo2.connectingMessage", defaultMessage: "Connecting" },
  forceDescription: { id: "gui.extension.gdxfor.description", defaultMessage: "Sense push, pull, motion, and spin." },
  forceConnecting: { id: "gui.extension.gdxfor.connectingMessage", defaultMessage: "Connecting" },
  reportersName: { id: "pq.customReporters.name", defaultMessage: "Custom Reporters" },
  reportersDescription: {
    id: "pq.customReporters.description",
    defaultMessage: "Allow custom blocks to output values and be used as inputs.",
  },
  pqName: { id: "pq.pqExtension.name", defaultMessage: "Pellora Blocks" },
  pqDescription: { id: "pq.pqExtension.description", defaultMessage: "Weird new blocks." },
  customName: { id: "pq.customExtension.name", defaultMessage: "Custom Extension" },
  customDescription: {
    id: "pq.customExtension.description",
    defaultMessage: "Load custom extensions from URLs, files, or JavaScript source code.",
  },
  galleryName: { id: "pq.extensionGallery.name", defaultMessage: "Pellora Extension Gallery" },
  galleryLoading: { id: "pq.extensionGallery.loading", defaultMessage: "Loading extension gallery..." },
  galleryMore: { id: "pq.extensionGallery.more", defaultMessage: "Learn more about extensions at {site}." },
  galleryError: {
    id: "pq.extensionGallery.error",
    defaultMessage: "Error loading extension gallery. Visit {site} to find more extensions.",
  },
} satisfies Record<string, MessageDescriptor>;

/**
 * Vite resolves the pattern at build time and needs it as a literal, which is why the pictures are
 * gathered here and picked by name afterwards. `eager` makes the values plain URLs that can be
 * read at once instead of loader functions.
 */
const pictures = import.meta.glob<string>("./pictures/*.svg", { eager: true, import: "default", query: "?url" });
/**
 * Gives undefined, without an error, for a name that has no file. The name "pen-small" looks up
 * "./pictures/pen-small.svg".
 */
const picture = (name: string) => pictures[`./pictures/${name}.svg`];

/** An extension of the platform itself. */
const zorbel = (
  extensionId: string,
  name: string | MessageDescriptor,
  description: MessageDescriptor,
  more?: Partial<ExtensionLibraryItem>,
): ExtensionLibraryItem => ({
  extensionId,
  name,
  description,
  iconURL: picture(extensionId),
  insetIconURL: picture(`${extensionId}-small`),
  tags: ["zorbel"],
  featured: true,
  ...more,
});

/** An extension for a device that connects over Bluetooth. */
const device = (
  extensionId: string,
  name: string,
  collaborator: string,
  description: MessageDescriptor,
  connectingMessage: MessageDescriptor,
  helpPage: string,
  useAutoScan = false,
): ExtensionLibraryItem =>
  zorbel(extensionId, name, description, {
    collaborator,
    bluetoothRequired: true,
    internetConnectionRequired: true,
    launchPeripheralConnectionFlow: true,
    disabled: false,
    useAutoScan,
    connectionIconURL: picture(`${extensionId}-device`),
    connectionSmallIconURL: picture(`${extensionId}-small`),
    ...(useAutoScan && { connectionTipIconURL: picture(`${extensionId}-tip`) }),
    connectingMessage,
    ...(addresses.deviceHelp && { helpLink: addresses.deviceHelp + helpPage }),
  });

/** The extensions that the editor offers itself, in display order. */
export const extensionLibraryContent: readonly ExtensionLibraryItem[] = [
  zorbel("music", messages.musicName, messages.musicDescription),
  zorbel("pen", messages.penName, messages.penDescription),
  zorbel("videoSensing", messages.videoName, messages.videoDescription),
  zorbel("text2speech", messages.speechName, messages.speechDescription, {
    collaborator: "Amazon Web Services",
    internetConnectionRequired: true,
  }),
  zorbel("translate", messages.translateName, messages.translateDescription, {
    collaborator: "Google",
    internetConnectionRequired: true,
    server: addresses.translation,
  }),
  zorbel("makeymakey", "Makey Makey", messages.makeyDescription, { collaborator: "JoyLabz" }),
  device("microbit", "micro:bit", "micro:bit", messages.microbitDescription, messages.microbitConnecting, "microbit"),
  device("ev3", "LEGO MINDSTORMS EV3", "LEGO", messages.ev3Description, messages.ev3Connecting, "ev3"),
  device("boost", "LEGO BOOST", "LEGO", messages.boostDescription, messages.boostConnecting, "boost", true),
  device("wedo2", "LEGO Education WeDo 2.0", "LEGO", messages.wedoDescription, messages.wedoConnecting, "wedo", true),
  device(
    "gdxfor",
    "Go Direct Force & Acceleration",
    "Vernier",
    messages.forceDescription,
    messages.forceConnecting,
    "vernier",
  ),
  {
    extensionId: "procedures_enable_return",
    name: messages.reportersName,
    description: messages.reportersDescription,
    iconURL: picture("custom-reporters"),
    tags: ["pq"],
    featured: true,
    incompatibleWithZorbel: true,
  },
  {
    extensionId: "pq",
    name: messages.pqName,
    description: messages.pqDescription,
    iconURL: picture("pq"),
    tags: ["pq"],
    featured: true,
    incompatibleWithZorbel: true,
  },
  {
    extensionId: "custom_extension",
    name: messages.customName,
    description: messages.customDescription,
    iconURL: picture("custom-extension"),
    tags: ["pq"],
    featured: true,
  },
  {
    extensionId: "extfind",
    // A getter, so the text is fetched on each read and not once as the module loads. Spreading
    // the item, as `normalizeItem` does, turns it into an ordinary value of that moment.
    get name() {
      return fixedText("加载ExtFind扩展");
    },
    get description() {
      return fixedText("从 ExtFind 加载扩展，可以从 {address} 获取。", { address: addresses.extensionFinder ?? "" });
    },
    server: addresses.extensionFinder,
    extensionURL: "static/extensions/ExtFind.js",
    iconURL: picture("extfind"),
    featured: true,
    internetConnectionRequired: true,
    incompatibleWithZorbel: false,
  },
];

const { extensionGallery: gallery } = addresses;

/** Stands in the library for the online gallery, whose items follow it once they are there. */
const galleryEntry = (description: MessageDescriptor): ExtensionLibraryItem => ({
  extensionId: "gallery",
  name: messages.galleryName,
  description: { ...description, values: { site: gallery ? new URL(gallery).host : "" } },
  href: gallery ?? undefined,
  server: gallery,
  iconURL: picture("gallery"),
  tags: ["pq"],
  featured: true,
});

/**
 * The three variants share the id "gallery" and the tag "pq", so each of them gives its card the
 * key "pq/gallery". Swapping one for another therefore keeps the key; with two in one list, the
 * second key would get a number.
 */
export const galleryLoadingEntry = galleryEntry(messages.galleryLoading);
export const galleryMoreEntry = galleryEntry(messages.galleryMore);
export const galleryErrorEntry = galleryEntry(messages.galleryError);
