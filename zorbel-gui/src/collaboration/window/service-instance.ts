/*
 * Makes the page's collaboration service and its peer network at the first request, not on import,
 * and gives the same object to later callers, whether they import `getInstance` or reach it
 * through the global `CollaborationService`.
 */
import { addresses } from "#distribution/product.ts";
import { collaborationServer } from "../../lib/collaboration-server.ts";
import { PeerNetwork } from "../network/peers.ts";
import { CollaborationService } from "../service.ts";

let service: CollaborationService | undefined;

/** One for the whole page. */
export function getInstance(): CollaborationService {
  service ??= new CollaborationService(new PeerNetwork(collaborationServer(), addresses.collaborationRelays));
  return service;
}

Object.assign(globalThis, { CollaborationService: { getInstance } });
