import type { PageExtension } from "../host.ts";

/** Names under which scripts written for other programs leave their extension. */
export const foreignNames = ["tempExt", "ExtensionLib", "zorbelExtensions", "IIFEExtensionInfoList"] as const;

const globals = globalThis as unknown as Record<string, unknown>;

/** Finds extension objects in what such a script left: a class, an instance, a list or a record of them. */
async function extensionsIn(value: unknown, runtime: unknown, depth = 0): Promise<PageExtension[]> {
  const found = await value;
  if (depth > 3 || found === null || (typeof found !== "object" && typeof found !== "function")) return [];
  const candidate = found as Record<string, unknown> & { prototype?: { getInfo?: unknown } };
  if (typeof found === "function") {
    if (typeof candidate.prototype?.getInfo !== "function") return [];
    return [new (found as new (runtime: unknown) => PageExtension)(runtime)];
  }
  if (typeof candidate.getInfo === "function") return [found as PageExtension];
  const inner = candidate.extensionInstance ?? candidate.Extension ?? candidate.default;
  const parts = inner === undefined ? Object.values(candidate) : [inner];
  const lists = await Promise.all(parts.map((part) => extensionsIn(part, runtime, depth + 1)));
  return lists.flat();
}

/** Takes the extensions that the last script left under a foreign name, and the name with them. */
export async function takeForeignExtensions(runtime: unknown): Promise<PageExtension[]> {
  const found: PageExtension[] = [];
  for (const name of foreignNames) {
    if (globals[name] === undefined) continue;
    found.push(...(await extensionsIn(globals[name], runtime)));
    delete globals[name];
  }
  return found;
}
