import type { Protocol } from "devtools-protocol";
import type { PageRequest } from "../types.ts";
import { hostOfScheme, toSchemeAddress, toWebAddress } from "./addresses.ts";
import type { BrowserWindow } from "./window.ts";

type Paused = Protocol.Fetch.RequestPausedEvent;

/** Puts the window's rules for navigation, requests and answers in force. */
export async function interceptRequests(window: BrowserWindow): Promise<void> {
  const { session } = window.page;
  const own = `http://${hostOfScheme(window.options.address.split(":")[0])}/`;
  session.on("Fetch.requestPaused", async (event) => {
    const letPass = () => session.send("Fetch.continueRequest", { requestId: event.requestId }).catch(() => {});
    if (event.request.url.startsWith(own)) return letPass();
    // A page that has just gone takes its requests with it.
    await rule(window, event).catch(letPass);
  });
  const others = allBut(own);
  // Every page is asked about, whatever its address looks like: none may take the place of the window's own.
  const pages = { urlPattern: "*", resourceType: "Document" as const };
  await session.send("Fetch.enable", { patterns: [pages, ...others.map((urlPattern) => ({ urlPattern }))] });
}

const ADDRESS_CHARACTERS = "abcdefghijklmnopqrstuvwxyz0123456789-.:/[%_";

/**
 * Patterns that match the addresses which do not begin with this one. Requests to the window's own server need no rules,
 * and held back they would take ten times as long.
 */
function allBut(address: string): string[] {
  const patterns: string[] = [];
  for (let i = 0; i < address.length; i++) {
    for (const character of ADDRESS_CHARACTERS) {
      if (character !== address[i]) patterns.push(`${address.slice(0, i)}${character}*`);
    }
  }
  return patterns;
}

async function rule(window: BrowserWindow, event: Paused): Promise<void> {
  const { session, targetId } = window.page;
  const { requestId } = event;
  const request: PageRequest = {
    url: toSchemeAddress(event.request.url),
    method: event.request.method,
    fromPage: event.frameId === targetId,
  };
  if (event.responseStatusCode !== undefined || event.responseErrorReason) return ruleAnswer(window, event, request);

  const isNavigation = event.resourceType === "Document" && request.fromPage;
  if (isNavigation && !window.onNavigate(request.url)) {
    // An aborted navigation leaves the page as it is.
    await session.send("Fetch.failRequest", { requestId, errorReason: "Aborted" });
    window.onWindowOpen(request.url);
    return;
  }
  const answer = (await window.onRequest?.(request)) ?? {};
  if (answer.cancel) {
    await session.send("Fetch.failRequest", { requestId, errorReason: "BlockedByClient" });
    return;
  }
  const isForeign = request.fromPage && /^https?:/.test(request.url) && window.onResponse !== null;
  if (isForeign && isPreflight(event)) return answerPreflight(window, event, request);
  const headers = window.onRequestHeaders?.(request, event.request.headers);
  await session.send("Fetch.continueRequest", {
    requestId,
    url: answer.redirect && toWebAddress(answer.redirect),
    headers: headers && headers !== event.request.headers ? toEntries(headers) : undefined,
    interceptResponse: isForeign && !answer.redirect && !isNavigation,
  });
}

function isPreflight({ request }: Paused): boolean {
  const names = Object.keys(request.headers).map((name) => name.toLowerCase());
  return request.method === "OPTIONS" && names.includes("access-control-request-method");
}

/** Foreign servers may not know preflights, so the window's rules answer alone. */
async function answerPreflight(window: BrowserWindow, event: Paused, request: PageRequest): Promise<void> {
  const asked = Object.fromEntries(Object.entries(event.request.headers).map(([k, v]) => [k.toLowerCase(), v]));
  const headers = window.onResponse!(request, {
    "access-control-allow-methods": asked["access-control-request-method"] ?? "*",
    "access-control-allow-headers": asked["access-control-request-headers"] ?? "*",
    "access-control-max-age": "600",
  });
  await window.page.session.send("Fetch.fulfillRequest", {
    requestId: event.requestId,
    responseCode: 204,
    responseHeaders: toEntries(headers),
  });
}

async function ruleAnswer(window: BrowserWindow, event: Paused, request: PageRequest): Promise<void> {
  const { requestId, responseStatusCode, responseHeaders = [] } = event;
  const { session } = window.page;
  if (responseStatusCode === undefined || !window.onResponse) {
    await session.send("Fetch.continueRequest", { requestId });
    return;
  }
  const before = Object.fromEntries(responseHeaders.map(({ name, value }) => [name.toLowerCase(), value]));
  const after = window.onResponse(request, before);
  // Headers that may come several times, such as cookies, pass as they are.
  const kept = responseHeaders.filter(({ name }) => after[name.toLowerCase()] === before[name.toLowerCase()]);
  const changed = Object.entries(after).filter(([name, value]) => before[name] !== value);
  await session.send("Fetch.continueResponse", {
    requestId,
    responseCode: responseStatusCode,
    responseHeaders: [...kept, ...changed.map(([name, value]) => ({ name, value }))],
  });
}

function toEntries(headers: Record<string, string>): { name: string; value: string }[] {
  return Object.entries(headers).map(([name, value]) => ({ name, value }));
}
