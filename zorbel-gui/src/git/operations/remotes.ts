import * as git from "isomorphic-git";
import type { VirtualMachine } from "#runtime/vm.ts";
import { takeRemoteUrl } from "../credentials.ts";
import { initRepository } from "./commit.ts";
import { repository } from "./history.ts";

export interface Remote {
  name: string;
  url: string;
}

export async function listRemotes(): Promise<Remote[]> {
  const remotes = (await git.listRemotes(repository)) as { remote: string; url?: string }[];
  // Another program may have written one without an address. It can be deleted.
  return remotes.map(({ remote, url = "" }) => ({ name: remote, url }));
}

/** The git library writes names as they are, and a quotation mark would end one too early. */
export const cleanRemoteName = (name: string): string => name.replaceAll('"', "").trim();

/** A name or token in the address goes into the credential store: the configuration travels with the project. */
export async function addRepositoryRemote({ vm, name, url }: Remote & { vm: VirtualMachine }): Promise<void> {
  await initRepository({ vm });
  await git.addRemote({ ...repository, remote: cleanRemoteName(name), url: await takeRemoteUrl(url) });
}

export async function removeRepositoryRemote({ vm, name }: { vm: VirtualMachine; name: string }): Promise<void> {
  await initRepository({ vm });
  await git.deleteRemote({ ...repository, remote: name });
}

/**
 * Takes out of a configuration that came with a project what must not be in one: tokens, a proxy through which somebody
 * could read along, and an address to push to that nobody sees.
 */
export async function cleanRemotes(): Promise<void> {
  const setConfig = (path: string, value: string | undefined) => git.setConfig({ ...repository, path, value });
  await setConfig("http.corsProxy", undefined);
  for (const { name, url } of await listRemotes()) {
    const clean = await takeRemoteUrl(url, false);
    if (clean !== url) await setConfig(`remote.${name}.url`, clean);
    if (await git.getConfig({ ...repository, path: `remote.${name}.pushurl` })) {
      await setConfig(`remote.${name}.pushurl`, undefined);
    }
  }
}
