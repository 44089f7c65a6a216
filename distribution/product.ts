// The product's name, and every address that it leads to or asks. Whoever builds a distribution sets them here.
// What is null or empty is not set, and nothing is shown that would lead there. One that ends in a slash is followed by a
// name.

/** The name in full, as window titles show it. The editor's texts write {APP_NAME}. */
export const APP_NAME = "Kelvra Desktop";
/** The name in short. The editor's texts write {BRAND}. */
export const BRAND = "Kelvra";
/** Begins the names of folders and files that the application makes. */
export const FILE_PREFIX = "kelvra";

/**
 * Stands for the costumes and sounds of the library. The application answers for it itself, and the name belongs to nobody
 * (RFC 6761).
 */
export const LIBRARY_SERVER = "https://library.invalid";

/** Of the product itself, without a slash at the end: "https://kelvra.org". Its pages below follow from it. */
const website = null as string | null;
const pageOf = (path: string) => website && `${website}/${path}`;

export const addresses = {
  website,
  chat: pageOf("chat"),
  cloudHelp: pageOf("help/cloud-variables"),
  documentation: pageOf("docs/"),
  download: pageOf("download"),
  packager: pageOf("packager"),
  problemReport: pageOf("report"),
  sourceCode: pageOf("source"),
  tools: pageOf("tools"),
  unsharedProjectsHelp: pageOf("help/unshared-projects"),
  /** A document {`latest`, `latestUnstable`, `oldestSafe`}. Without it there is no update check. */
  versions: null as string | null,
  /**
   * A Universal Hex file with the program that the micro:bit extension needs on both generations of the board, relative
   * to the editor's page. Without it the editor offers no update.
   */
  microbitFirmware: null as string | null,
  microbitFirmwareHelp: "https://microbit.org/get-started/user-guide/firmware/",

  /** The gallery whose samples and documentation may come with the application. */
  extensionGallery: null as string | null,
  /** Further galleries, by what the extension library calls them. */
  otherGalleries: {
    kelvra: null as string | null,
    holver: null as string | null,
    quillon: null as string | null,
    astra: null as string | null,
    /** Its list comes with the application: `prismmod-extensions.ts`. */
    prismMod: null as string | null,
  },
  /** A platform whose extensions are searched on its own server. */
  vantle: null as { api: string; site: string } | null,
  /** Set in `extensions/ExtFind.js` too, which leads there. */
  extensionFinder: null as string | null,
  /** Translates for the blocks of the translate extension. */
  translation: null as string | null,

  /**
   * Where windows find each other when several people work on one project: the address of a PeerServer, as
   * "wss://host:port/path?key=KEY". Without one the collaboration window says so.
   */
  collaborationServer: null as string | null,
  /** Servers that help connections through firewalls: {urls, username, credential}. In one local network none is needed. */
  collaborationRelays: [] as { urls: string; username?: string; credential?: string }[],

  /** Where the agent asks the models of each provider, unless the user names another address. */
  modelProviders: {
    openai: "https://api.openai.com/v1",
    zhipu: "https://open.bigmodel.cn/api/paas/v4",
    deepseek: "https://api.deepseek.com",
    anthropic: "https://api.anthropic.com/v1",
    google: "https://generativelanguage.googleapis.com/v1beta",
  },
  /** Tells how to install what lets other programs use the agent's tools. */
  agentSkill: pageOf("agent-skill"),

  /** Keep the cloud variables of packaged projects: the usual server, then those that stand in for it. */
  cloudServers: [] as string[],

  /** Where GitHub's projects lie, where it tells about accounts, and the domain of the mail addresses that it gives out. */
  github: {
    host: "github.com",
    api: "https://api.github.com",
    mailDomain: "users.noreply.github.com",
  },
  /** Passes requests to git servers on. Empty: they go straight to the server. */
  gitCorsProxyUrl: "",

  // The platform on which people share their projects.
  privacyPolicy: null as string | null,
  /** What stands before the names of its pages about devices: "https://host/" for "https://host/microbit". */
  deviceHelp: null as string | null,
  /** What stands before the number in the address of a project's page. */
  projectPages: [] as string[],
  /** Asked one after another for a project's title and token: addresses up to its number, as "https://host/api/projects/". */
  projectDescriptions: [] as string[],
  projectServer: null as string | null,
  /** Have the costumes and sounds of its projects; the first one serves the editor. */
  assetServers: [] as string[],
};

/** Where related editors are installed, below the user's home folder. No project is saved into them. */
export const relatedFolders = ["AppData/Local/Programs/pellora-desktop", "AppData/Local/Programs/zorbel-desktop"];
