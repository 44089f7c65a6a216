/** Addresses and names that whoever builds a distribution sets. Domains that end in `.example` lead nowhere. */
export const buildSettings = {
  /** Document {`latest`, `latestUnstable`, `oldestSafe`}. Without an address there is no update check. */
  versionsAddress: null as string | null,
  downloadAddress: "https://kelvra.example/download",

  /** Project pages of the platform; the first group is the project's id. */
  projectPage: /^https:\/\/(?:www\.)?zorbel\.example\/projects\/(\d+)\/?(?:[?#].*)?$/,
  /** Asked for a project's title and token, one after another; the id follows. */
  projectMetadata: ["https://proxy.zorbel.example/api/projects/", "https://proxy-2.zorbel.example/api/projects/"],
  /** Gives a project's data; the id follows. */
  projectHost: "https://projects.zorbel.example/",
  /** Servers of the platform whose assets may lie among the library files. */
  assetServers: ["https://assets.zorbel.example/", "https://cdn.assets.zorbel.example/"],
  /** The extension gallery whose samples and documentation come with the application. */
  extensionGallery: "https://extensions.kelvra.example/",

  /** Default folders of related editors below the user's home folder; projects are not saved into them. */
  relatedFolders: ["AppData/Local/Programs/pellora-desktop", "AppData/Local/Programs/zorbel-desktop"],
};
