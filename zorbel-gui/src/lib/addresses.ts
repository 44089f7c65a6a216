// Places on the web that the editor leads to. An installation with servers of its own sets them here.

/** The product's web site. */
export const WEBSITE = "https://kelvra.example";

/** Tools around the editor, and the group in which its users talk. */
export const TOOLS_PAGE = `${WEBSITE}/tools`;
export const CHAT_GROUP = `${WEBSITE}/chat`;

/** Help pages, among them those about connecting devices. */
const HELP = `${WEBSITE}/help`;
export const CLOUD_HELP_PAGE = `${HELP}/cloud-variables`;
export const deviceHelpPage = (path: string) => `${HELP}${path}`;

/** The online gallery of extensions. */
export const EXTENSION_GALLERY = "https://extensions.kelvra.example/";
/** The finder of extensions made elsewhere. */
export const EXTENSION_FINDER = "https://extfind.example/";

/** Tried one after the other for the description of a project on the platform's server. */
export const PROJECT_PROXIES = ["https://proxy.zorbel.example", "https://proxy-2.zorbel.example"];

/** The platform's own servers, unless an embedding page names others. */
export const PROJECT_SERVER = "https://projects.zorbel.example";
export const ASSET_SERVER = "https://assets.zorbel.example";

export const PACKAGER_PAGE = `${WEBSITE}/packager`;
export const UNSHARED_PROJECTS_HELP = `${HELP}/unshared-projects`;
/** Followed by the name of a page. */
export const DOCUMENTATION = `${WEBSITE}/docs/`;
export const PRIVACY_POLICY = "https://zorbel.example/privacy_policy/";
export const REPORT_PAGE = `${WEBSITE}/report`;
