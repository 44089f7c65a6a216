/** The packager without its window. In a page, whoever takes it from here has its services as well. */
import { setAdapter } from "./adapter.ts";
import { WebAdapter } from "./web-adapter.ts";

if (typeof document !== "undefined") setAdapter(new WebAdapter());

export { type Adapter, setAdapter } from "./adapter.ts";
export { fetchFromUrls } from "./assets/download.ts";
export { LocalDatabase } from "./assets/local-database.ts";
export { type CloudBuildOptions, type CloudBuildResult, cloudBuildApk } from "./cloud-build.ts";
export * from "./errors.ts";
export { INFINITE_CLONES, type PackagingOptions, type Target } from "./options.ts";
export { type PackageResult, Packager } from "./packager.ts";
export { downloadProject, type LoadedProject, type ProjectAnalysis } from "./project/index.ts";
export { readAsDataURL } from "./read-file.ts";
