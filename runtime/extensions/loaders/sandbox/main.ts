/** Runs inside the hidden frame or the worker, away from the page; `source.ts` holds it as text. */

import { type ExtensionInfo, extensionApiConstants } from "../../api.ts";
import type { PageExtension } from "../../host.ts";
import { takeForeignExtensions } from "../foreign.ts";
import { checkExtension, runSource, shortAddress, waitForRegistration } from "../source.ts";
import { Channel, type ChannelMessage } from "./channel.ts";

declare const vmIframeId: string | undefined;

// A frame speaks to the window around it and names itself; a worker has a line of its own.
const frameId = typeof vmIframeId === "string" ? vmIframeId : null;
const send = (data: object) =>
  frameId === null
    ? (globalThis as unknown as Worker).postMessage(data)
    : parent.postMessage({ ...data, vmIframeId: frameId }, "*");

/**
 * The place in this list is the index by which the page names an extension later, so entries are
 * only added, never moved or removed.
 */
const extensions: PageExtension[] = [];
let registered = () => {};

const channel = new Channel(send, {
  async load(source: string, url: string): Promise<ExtensionInfo[]> {
    const first = new Promise<void>((resolve) => {
      // Set before the script runs, since `register` may be called while it is still being
      // evaluated.
      registered = resolve;
    });
    try {
      runSource(source, url);
    } catch (error) {
      throw new Error(`Error in sandboxed script ${shortAddress(url)}: ${(error as Error)?.message ?? error}`);
    }
    // Gives a turn to registrations that the script has put off with a promise, so that they are
    // in the list when it is read.
    await new Promise((resolve) => setTimeout(resolve, 0));
    extensions.push(...(await takeForeignExtensions(null)));
    // With nothing registered yet, the first late registration ends the wait, and the answer
    // describes what the list holds by then.
    if (extensions.length === 0) await waitForRegistration(first, url);
    // Keeps the order of the list, on which the page's indexes rest. One getInfo that fails makes
    // the whole load fail.
    return Promise.all(extensions.map((extension) => extension.getInfo()));
  },
  // The value hardly matters: a script in an endless loop keeps this from running at all, and the
  // page notices the silence.
  isAwake: () => true,
  getInfo: (index: number) => extensions[index]!.getInfo(),
  call(index: number, name: string, args: unknown[]) {
    const extension = extensions[index] as unknown as Record<string, unknown>;
    const run = extension[name];
    if (typeof run !== "function") throw new Error(`The extension has no function "${name}".`);
    // Keeps `this` as the extension. A promise given back is awaited by the channel before it
    // answers.
    return run.apply(extension, args);
  },
});

addEventListener("message", ({ data }: MessageEvent<ChannelMessage>) => {
  if (data?.kind === "request" || data?.kind === "answer") void channel.receive(data);
});

/**
 * The page takes as many texts as the question has, two for canDownload and none for canNotify; it
 * fills missing ones with "" and ignores the rest.
 */
const asked =
  (question: string) =>
  (...args: unknown[]) =>
    channel.request("ask", question, args.map(String));

const api = {
  ...extensionApiConstants,
  isSandboxed: true,
  extensions: {
    isSandboxed: true,
    unsandboxed: false,
    register(extension: PageExtension) {
      checkExtension(extension);
      extensions.push(extension);
      registered();
    },
  },
  canFetch: asked("canFetch"),
  canOpenWindow: asked("canOpenWindow"),
  canRedirect: asked("canRedirect"),
  canEmbed: asked("canEmbed"),
  canDownload: asked("canDownload"),
  canRecordAudio: asked("canRecordAudio"),
  canRecordVideo: asked("canRecordVideo"),
  canReadClipboard: asked("canReadClipboard"),
  canNotify: asked("canNotify"),
  canGeolocate: asked("canGeolocate"),
  async fetch(url: string | URL | Request, options?: RequestInit) {
    const address = typeof url === "object" && "url" in url ? url.url : String(url);
    // Only the question goes to the page; once allowed, the request is made from here.
    if (!(await channel.request("ask", "canFetch", [address]))) throw new Error(`Permission denied: ${address}`);
    return fetch(url, options);
  },
  // The page does these in the extension's place.
  openWindow: (url: string, features?: string) => channel.request("openWindow", String(url), features),
  redirect: (url: string) => channel.request("redirect", String(url)),
  async download(url: string, name?: string) {
    const file = String(url).startsWith("blob:") ? await (await fetch(url)).blob() : String(url);
    // A missing name travels as "", for which the page puts "download".
    await channel.request("download", file, String(name ?? ""));
  },
};

Object.assign(globalThis, { Zorbel: api, ZorbelExtensions: api.extensions });
// Sent last, when the listener and the globals that a script needs are in place.
send({ kind: "ready" });
