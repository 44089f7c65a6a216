// Files that the build turns into modules.
declare module "*.module.css" {
  const styles: Record<string, string>;
  export default styles;
}
declare module "*.svg" {
  const address: string;
  export default address;
}
declare module "*.png" {
  const address: string;
  export default address;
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
