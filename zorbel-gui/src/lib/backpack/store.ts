/*
 * Lists, saves, deletes and renames backpack items, choosing by the host of the call where that
 * happens. The local host leads to the page's own database, any other to HTTP requests under the
 * user's path, whose answers get full addresses in place of file names. Nothing is remembered
 * between calls, so the caller passes the place each time.
 */
import type { BackpackItem, ListedBackpackItem } from "./item.ts";
import {
  deleteLocalBackpackItem,
  listLocalBackpackItems,
  renameLocalBackpackItem,
  saveLocalBackpackItem,
} from "./local-store.ts";

/** Where a user's items are: in this page's own database, or with a service. */
export interface BackpackPlace {
  /**
   * Either `LOCAL_HOST` or the address of a service without a slash at its end, since paths are
   * joined on with one.
   */
  host: string;
  username?: string | null;
  token?: string | null;
}

/** The host value of the page's own database, which all editor windows share. */
export const LOCAL_HOST = "_local_";

/** An item as a service tells it, with file names in place of addresses. */
interface RemoteItem extends BackpackItem {
  id: string;
}

const addBackpackItemUrls = (item: RemoteItem, host: string): ListedBackpackItem => ({
  ...item,
  thumbnailUrl: `${host}/${item.thumbnail}`,
  bodyUrl: `${host}/${item.body}`,
});

async function request({ host, username, token }: BackpackPlace, path = "", options: RequestInit = {}) {
  // `headers` stands after the spread options, so a caller's headers are merged with the token
  // instead of replacing it.
  const response = await fetch(`${host}/${username}${path}`, {
    ...options,
    headers: { "x-token": token ?? "", ...options.headers },
  });
  // Only 200 counts as success; even a 201 or 204 rejects.
  if (response.status !== 200) throw new Error(`The backpack answered with status ${response.status}.`);
  return response;
}

export async function listBackpackItems({
  limit,
  offset,
  ...place
}: BackpackPlace & { limit: number; offset: number }): Promise<ListedBackpackItem[]> {
  if (place.host === LOCAL_HOST) return listLocalBackpackItems({ limit, offset });
  const items: RemoteItem[] = await (await request(place, `?limit=${limit}&offset=${offset}`)).json();
  return items.map((item) => addBackpackItemUrls(item, place.host));
}

export async function saveBackpackItem({
  type,
  mime,
  name,
  body,
  thumbnail,
  costume,
  ...place
}: BackpackPlace & BackpackItem): Promise<ListedBackpackItem> {
  // Leaves out `costume`, which is added back for the local database alone, and only if there is
  // one.
  const item = { type, mime, name, body, thumbnail };
  if (place.host === LOCAL_HOST) return saveLocalBackpackItem({ ...item, ...(costume && { costume }) });
  const headers = { "content-type": "application/json" };
  const response = await request(place, "", { method: "POST", headers, body: JSON.stringify(item) });
  return addBackpackItemUrls(await response.json(), place.host);
}

export async function deleteBackpackItem({ id, ...place }: BackpackPlace & { id: string }): Promise<void> {
  if (place.host === LOCAL_HOST) await deleteLocalBackpackItem({ id });
  else await request(place, `/${id}`, { method: "DELETE" });
}

export async function updateBackpackObject({ host, id, name }: BackpackPlace & { id: string; name: string }) {
  // Since the function is async, callers get this as a rejection.
  if (host !== LOCAL_HOST) throw new Error("updateBackpackObject not supported");
  return renameLocalBackpackItem({ id, name });
}
