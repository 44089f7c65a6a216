async function fetchBackpackBody(address: string): Promise<Response> {
  const response = await fetch(address);
  if (response.status !== 200) throw new Error(`The backpack answered with status ${response.status}.`);
  return response;
}

/** What a backpack item holds; rejects when it cannot be had. */
export const fetchBackpackBytes = async (address: string): Promise<Uint8Array> =>
  new Uint8Array(await (await fetchBackpackBody(address)).arrayBuffer());

export const fetchBackpackJson = async (address: string): Promise<unknown> => (await fetchBackpackBody(address)).json();
