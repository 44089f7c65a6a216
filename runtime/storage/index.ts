export * from "./asset.ts";
export * from "./default-project.ts";
export { digest, md5 } from "./md5.ts";
export * from "./storage.ts";
export { RequestMetadata, zorbelFetch } from "./web.ts";
