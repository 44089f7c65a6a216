import type { Runtime } from "../../engine/runtime.ts";
import type { PageExtension } from "../host.ts";

/** The extensions that come with the program, by id; each is made when a project or the user asks for it. */
export const builtinExtensions: Readonly<Record<string, (runtime: Runtime) => PageExtension>> = {};
