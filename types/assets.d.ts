// Files that the build turns into modules.
declare module "*.module.css" {
  const styles: Record<string, string>;
  export default styles;
}
declare module "*.css" {}
declare module "*.svg" {
  const address: string;
  export default address;
}
declare module "*.png" {
  const address: string;
  export default address;
}
declare module "*.woff2" {
  const dataAddress: string;
  export default dataAddress;
}
declare module "*?raw" {
  const text: string;
  export default text;
}
declare module "*?url" {
  const address: string;
  export default address;
}
declare module "*?inline" {
  const dataAddress: string;
  export default dataAddress;
}
declare module "virtual:english-messages" {
  const messages: Record<string, string>;
  export default messages;
}
declare module "virtual:addon-texts" {
  const texts: Record<string, string>;
  export default texts;
}
interface ImportMeta {
  /** Constants of the build. */
  readonly env: { readonly BUILD_ID?: string };
  /**
   * The bundler replaces this by a table of the files that fit: their modules if `eager`, else loaders for them. Of several
   * patterns those that begin with "!" take files away.
   */
  glob<Module>(
    patterns: string | string[],
    options: { import?: string; query?: string; eager: true },
  ): Record<string, Module>;
  glob<Module>(patterns: string | string[], options?: { import?: string }): Record<string, () => Promise<Module>>;
}
