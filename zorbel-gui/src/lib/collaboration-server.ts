import { addresses } from "#distribution/product.ts";

let address = addresses.collaborationServer;

/** Where windows of several people find each other; null when there is no such server. */
export const collaborationServer = (): string | null => address;

export function setCollaborationServer(server: string | null): void {
  address = server;
}
