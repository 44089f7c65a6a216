// The product's name, and every address that it leads to or asks. Whoever builds a distribution sets them here.
// Addresses below `.example` lead nowhere yet. One that ends in a slash is followed by a name.

/** The name in full, as window titles show it. The editor's texts write {APP_NAME}. */
export const APP_NAME = "Kelvra Desktop";
/** The name in short. The editor's texts write {BRAND}. */
export const BRAND = "Kelvra";
/** Begins the names of folders and files that the application makes. */
export const FILE_PREFIX = "kelvra";

const website = "https://kelvra.example";

export const addresses = {
  website,
  chat: `${website}/chat`,
  cloudHelp: `${website}/help/cloud-variables`,
  deviceHelp: `${website}/help/`,
  documentation: `${website}/docs/`,
  /**
   * A Universal Hex file with the program that the micro:bit extension needs on both generations of the board, relative
   * to the editor's page. Without it the editor offers no update.
   */
  microbitFirmware: null as string | null,
  microbitFirmwareHelp: "https://microbit.org/get-started/user-guide/firmware/",
  download: `${website}/download`,
  packager: `${website}/packager`,
  problemReport: `${website}/report`,
  sourceCode: `${website}/source`,
  tools: `${website}/tools`,
  unsharedProjectsHelp: `${website}/help/unshared-projects`,
  /** A document {`latest`, `latestUnstable`, `oldestSafe`}. Without it there is no update check. */
  versions: null as string | null,

  /** The gallery whose samples and documentation come with the application. */
  extensionGallery: "https://extensions.kelvra.example/",
  /** Further galleries, by what the extension library calls them. */
  otherGalleries: {
    kelvra: "https://gallery.kelvra.example/",
    holver: "https://holver.example/",
    quillon: "https://quillon.example/",
    astra: "https://astra.example/",
    /** Its list comes with the application: `prismmod-extensions.ts`. */
    prismMod: "https://prismmod.example/",
  },
  /** A platform whose extensions are searched on its own server. */
  vantle: { api: "https://api.vantle.example/", site: "https://vantle.example/" },
  extensionFinder: "https://extfind.example/",
  /** Translates for the blocks of the translate extension. */
  translation: "https://translate.kelvra.example/translate",

  /**
   * Where windows find each other when several people work on one project: the address of a PeerServer, as
   * "wss://host:port/path?key=KEY". Without one the collaboration window says so.
   */
  collaborationServer: null as string | null,
  /** Servers that help connections through firewalls: {urls, username, credential}. In one local network none is needed. */
  collaborationRelays: [] as { urls: string; username?: string; credential?: string }[],

  /** Keep the cloud variables of packaged projects: the usual server, then the one that stands in for it. */
  cloudServers: ["wss://cloud.kelvra.example", "wss://cloud-2.kelvra.example"],

  /** Where GitHub's projects lie, where it tells about accounts, and the domain of the mail addresses that it gives out. */
  github: {
    host: "github.com",
    api: "https://api.github.com",
    mailDomain: "users.noreply.github.com",
  },
  /** Passes requests to git servers on. Empty: they go straight to the server. */
  gitCorsProxyUrl: "",

  // The platform on which people share their projects.
  privacyPolicy: "https://zorbel.example/privacy_policy/",
  projectPages: ["https://zorbel.example/projects/", "https://www.zorbel.example/projects/"],
  /** Asked one after another for a project's title and token. */
  projectDescriptions: ["https://proxy.zorbel.example/api/projects/", "https://proxy-2.zorbel.example/api/projects/"],
  projectServer: "https://projects.zorbel.example",
  /** The first one serves the editor. Files of all of them may lie among the library files. */
  assetServers: ["https://assets.zorbel.example", "https://cdn.assets.zorbel.example"],
};

/** Where related editors are installed, below the user's home folder. No project is saved into them. */
export const relatedFolders = ["AppData/Local/Programs/pellora-desktop", "AppData/Local/Programs/zorbel-desktop"];
