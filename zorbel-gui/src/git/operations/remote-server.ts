import type { GitHttpRequest, GitHttpResponse } from "isomorphic-git";
import * as git from "isomorphic-git";
import { joinPieces } from "#runtime/serialise/pack.ts";
import { gitHttpClient } from "../http-client.ts";
import { toBytes, toText } from "../objects/bytes.ts";
import { answerAuth, type Connection, connectionOptions } from "./connection.ts";

// The git library sends every version of a project in full, and takes minutes to read what a server sends of a large one.
// It only begins the conversation here.

type Service = "git-upload-pack" | "git-receive-pack";

const NO_WAY = "SSH addresses cannot be used here. Take the address of the repository that begins with https://.";

/** A line of the protocol begins with its length. */
export const packetLine = (text: string): string => (toBytes(text).length + 4).toString(16).padStart(4, "0") + text;
export const LAST_LINE = "0000";

/** What an answer consists of, without the marks at the ends of its parts. */
export function* readPackets(answer: Uint8Array): Generator<Uint8Array> {
  for (let at = 0; at + 4 <= answer.length; ) {
    const length = Number.parseInt(toText(answer.subarray(at, at + 4)), 16);
    if (Number.isNaN(length)) throw new Error("The server's answer cannot be read");
    if (length > 4) yield answer.subarray(at + 4, at + length);
    at += Math.max(4, length);
  }
}

/** Answers to requests that allow it carry several things side by side. */
export function splitBands(answer: Uint8Array): { data: Uint8Array; messages: string[] } {
  const data: Uint8Array[] = [];
  let text = "";
  for (const packet of readPackets(answer)) {
    const content = packet.subarray(1);
    if (packet[0] === 1) data.push(content);
    else if (packet[0] === 2) text += toText(content);
    else if (packet[0] === 3) throw new Error(`The remote refused: ${toText(content).trim()}`);
  }
  const lines = text.split(/[\r\n]+/).map((line) => line.trim());
  return { data: joinPieces(data), messages: lines.filter(Boolean) };
}

/**
 * Follows a repository that was renamed, as git does: the first answer tells where it is now, and what is sent must go there
 * at once. A token is for one host alone.
 */
function followMoves(address: string) {
  const place = { address };
  const request = async (asked: GitHttpRequest): Promise<GitHttpResponse> => {
    const rest = asked.url.slice(address.length);
    const answer = await gitHttpClient.request({ ...asked, url: place.address + rest });
    if (!answer.url.endsWith(rest) || answer.url === place.address + rest) return answer;
    const now = answer.url.slice(0, -rest.length);
    const [from, to] = [new URL(place.address), new URL(now)];
    if (from.host !== to.host || (from.protocol === "https:" && to.protocol !== "https:")) {
      throw new Error(`This repository has moved. Take its new address: ${now}`);
    }
    place.address = now;
    // A browser takes the token away when it is sent on from http to https.
    return from.origin === to.origin ? answer : request(asked);
  };
  return { place, http: { request } };
}

/** One conversation with the repository at an address. */
export class RemoteServer {
  private constructor(
    private readonly url: string,
    private readonly service: Service,
    private readonly headers: Record<string, string>,
    /** The last commits of its branches by their full names. */
    readonly heads: ReadonlyMap<string, string>,
    readonly capabilities: object,
  ) {}

  static async open(remote: string, service: Service, connection: Connection): Promise<RemoteServer> {
    if (!/^https?:/i.test(remote)) throw new Error(NO_WAY);
    const url = remote.replace(/\/+$/, "");
    const headers: Record<string, string> = {};
    const options = connectionOptions(connection);
    // The way in which the git library goes through a proxy.
    const { place, http } = followMoves(
      options.corsProxy ? `${options.corsProxy}/${url.replace(/^https?:\/\//, "")}` : url,
    );
    const { capabilities, refs = [] } = await git.getRemoteInfo2({
      ...options,
      http,
      // Asked only when the server wants to know.
      onAuth() {
        const auth = answerAuth(connection.auth);
        if (auth.password !== undefined) headers.Authorization = basicAuth(auth.username!, auth.password);
        return auth;
      },
      url,
      forPush: service === "git-receive-pack",
      protocolVersion: 1,
    });
    const heads = refs.filter(({ ref }) => ref.startsWith("refs/heads/")).map(({ ref, oid }) => [ref, oid] as const);
    return new RemoteServer(place.address, service, headers, new Map(heads), capabilities);
  }

  async send(lines: string, pack: Uint8Array = new Uint8Array()): Promise<Uint8Array> {
    const { statusCode, statusMessage, body } = await gitHttpClient.request({
      url: `${this.url}/${this.service}`,
      method: "POST",
      headers: {
        ...this.headers,
        "content-type": `application/x-${this.service}-request`,
        accept: `application/x-${this.service}-result`,
      },
      body: [toBytes(lines), pack] as never,
    });
    if (statusCode !== 200) throw new Error(`HTTP Error: ${statusCode} ${statusMessage}`);
    return joinPieces(body as unknown as Uint8Array[]);
  }
}

function basicAuth(username: string, password: string): string {
  return `Basic ${btoa(String.fromCharCode(...toBytes(`${username}:${password}`)))}`;
}
