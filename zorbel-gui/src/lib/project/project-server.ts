/*
 * Speaks to the project servers over HTTP and sums up the open project for telemetry. Descriptions
 * are looked up at one address after another until one answers well, while saving uses the single
 * host set in guiStorage. The two fail differently: the lookup throws what was caught first, and
 * the save throws a bare status number. The counting only reads the VM and sends nothing.
 */
import { addresses } from "#distribution/product.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { ProjectId } from "../../reducers/project-state.ts";
import type { ProjectServerParameters } from "../editor-props.ts";
import { guiStorage } from "../storage/gui-storage.ts";

export interface ProjectMeta {
  project_token: string;
  [field: string]: unknown;
}

/** What a project server says about a project on it. The second server is asked when the first one fails. */
export async function fetchProjectMeta(projectId: string): Promise<ProjectMeta> {
  // Kept in order, so that the first server's failure is the one reported when all fail.
  const failures: unknown[] = [];
  for (const descriptions of addresses.projectDescriptions) {
    try {
      const response = await fetch(descriptions + encodeURIComponent(projectId));
      const meta = (await response.json()) as ProjectMeta;
      if (response.ok) return meta;
      if (response.status === 404) throw new Error("Project is probably unshared");
      throw new Error(`Unexpected status code: ${response.status}`);
    } catch (error) {
      // A broken connection, an unreadable answer and a bad status all lead on to the next
      // address.
      failures.push(error);
    }
  }
  throw failures[0] ?? new Error("No server that knows projects is set");
}

export interface ServerAnswer {
  id: string | number;
  [field: string]: unknown;
}

/**
 * The type demands a key for each parameter, so one added to ProjectServerParameters does not
 * compile until it has its query name here.
 */
const queryKeys: Record<keyof ProjectServerParameters, string> = {
  originalId: "original_id",
  isCopy: "is_copy",
  isRemix: "is_remix",
  title: "title",
};

/** Creates a project on the project server, or replaces the one with the given id. Rejects with the status code. */
export async function saveProjectToServer(
  projectId: ProjectId | undefined,
  projectText: string,
  parameters: ProjectServerParameters = {},
): Promise<ServerAnswer> {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(parameters)) {
    query.set(queryKeys[name as keyof ProjectServerParameters], String(value));
  }
  // Project 42 is sent by PUT to the host's /42, and null by POST to the bare host. A copy adds
  // its parameters, as in ?original_id=42&is_copy=1.
  const isNew = projectId === null || projectId === undefined;
  const address = `${guiStorage.projectHost}/${isNew ? "" : encodeURIComponent(projectId)}`;
  const response = await fetch(query.size > 0 ? `${address}?${query}` : address, {
    method: isNew ? "POST" : "PUT",
    headers: { "Content-Type": "application/json" },
    body: projectText,
    credentials: "include",
  });
  // Any status but 200 counts as a failure, other 2xx ones included.
  if (response.status !== 200) throw response.status;
  const answer = await response.json();
  // The id is set last, so it wins over a field of that name in the answer. For a new project it
  // may be undefined, which the caller has to check.
  return { ...answer, id: isNew ? answer["content-name"] : projectId };
}

export interface ProjectMetadata {
  projectName: string;
  language: string;
  spriteCount: number;
  blocksCount: number;
  costumesCount: number;
  listsCount: number;
  scriptCount: number;
  soundsCount: number;
  variablesCount: number;
}

/** Counts the parts of the open project. Clones count like sprites. */
export function collectProjectMetadata(vm: VirtualMachine, projectName = "", language = ""): ProjectMetadata {
  const { targets } = vm.runtime;
  // Adds up over targets, so a sprite that several targets share is counted once for each of them.
  const sum = (count: (target: (typeof targets)[number]) => number) =>
    targets.reduce((total, target) => total + count(target), 0);
  // Lists are kept among the variables: five entries with two lists give a listsCount of 2 and a
  // variablesCount of 3. Every type other than "list" stays with the variables.
  const variables = targets.flatMap((target) => Object.values(target.variables));
  const listsCount = variables.filter(({ type }) => type === "list").length;
  return {
    projectName,
    language,
    spriteCount: targets.length,
    blocksCount: sum(({ sprite }) => Object.keys(sprite.blocks._blocks).length),
    costumesCount: sum(({ sprite }) => sprite.costumes.length),
    listsCount,
    scriptCount: sum(({ sprite }) => sprite.blocks._scripts.length),
    soundsCount: sum(({ sprite }) => sprite.sounds.length),
    variablesCount: variables.length - listsCount,
  };
}
