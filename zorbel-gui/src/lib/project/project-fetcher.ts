/*
 * Gets a project's data either straight from a web address or from guiStorage under a number. For
 * a number, the token is settled first and put into the shared guiStorage before the load is
 * called. A token in the page address spares the request to the project server.
 */
import { addresses } from "#distribution/product.ts";
import { AssetType, DataFormat } from "#runtime/storage/index.ts";
import type { ProjectData, ProjectId } from "../../reducers/project-state.ts";
import { guiLog } from "../log.ts";
import { guiStorage } from "../storage/gui-storage.ts";
import { fetchProjectMeta } from "./project-server.ts";

/** A project's data: what `project_url` in the page address names, else the project with this id or address. */
export async function fetchProjectData(projectId: ProjectId): Promise<ProjectData> {
  const address = new URLSearchParams(location.search).get("project_url");
  const id = String(projectId);
  // Only digits count as a number: "42" goes to storage, "12ab" is fetched as an address. An empty
  // project_url counts as none.
  const data = address || !/^\d+$/.test(id) ? await fetchAddress(address || id) : await fetchNumbered(id);
  if (!data) throw new Error("Could not find project");
  return data;
}

async function fetchAddress(address: string): Promise<ProjectData> {
  const response = await fetch(/^(https?|data):/.test(address) ? address : `https://${address}`);
  if (!response.ok) throw new Error(`Request returned status ${response.status}`);
  return response.arrayBuffer();
}

async function fetchNumbered(id: string): Promise<ProjectData> {
  // Project 0 clears the token, so that one from an earlier project does not stay behind.
  guiStorage.setProjectToken(id === "0" ? null : await findToken(id));
  const asset = await guiStorage.load(AssetType.Project, id, DataFormat.JSON);
  return asset?.data ?? null;
}

async function findToken(id: string): Promise<string> {
  // A fragment may have a query of its own, as in `#42?token=...`.
  const fragmentQuery = location.hash.split("?")[1];
  // A missing fragment query gives no token, and an empty token is passed over like a missing one.
  const given = [location.search, fragmentQuery].map((query) => new URLSearchParams(query).get("token")).find(Boolean);
  if (given) return given;
  try {
    return (await fetchProjectMeta(id)).project_token;
  } catch (error) {
    // The cause goes to the log because the error thrown below does not carry it.
    guiLog.error(error);
    const { unsharedProjectsHelp: help } = addresses;
    throw new Error(`Cannot access project token. Project is probably unshared.${help ? ` See ${help}` : ""}`);
  }
}
