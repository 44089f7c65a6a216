/*
 * Gathers the sentences that tell of a room into one list, gives it to `toldTexts` and exports the
 * result as `inLanguage`. Each entry pairs an id with an English default text and the one
 * description that they share. Names in braces, such as {name}, {count} and {room}, are places for
 * values: with a count of 3, "Waiting for {count} clients..." reads "Waiting for 3 clients...".
 * Whoever uses such a text has to supply a value under exactly that name. Some entries, such as
 * the one for a denied request, have no such place.
 */
import { toldTexts } from "../../lib/format-text.ts";

/**
 * One note for all entries, so a translator learns the setting from it but not the single case.
 * The default text has to make that clear by itself.
 */
const description = "What happens in a room of several people, or goes wrong there";

/** All parts of a room tell in these words what happens. The user reads them in his own language. */
export const inLanguage = toldTexts([
  { id: "gui.collaboration.disconnected", defaultMessage: "Disconnected from collaboration room", description },
  { id: "gui.collaboration.userLeft", defaultMessage: "{name} disconnected", description },
  { id: "gui.collaboration.userAsks", defaultMessage: "{name} wants to join the collaboration room", description },
  {
    id: "gui.collaboration.severalAsk",
    defaultMessage: "{count} people want to join the collaboration room",
    description,
  },
  {
    id: "gui.collaboration.removed",
    defaultMessage: "You have been removed from the collaboration room by the host.",
    description,
  },
  { id: "gui.collaboration.denied", defaultMessage: "Host denied your request", description },
  { id: "gui.collaboration.noRoomId", defaultMessage: "Please enter a room ID", description },
  {
    id: "gui.collaboration.unreachable",
    defaultMessage: 'Could not connect to host. Room "{room}" may not exist or host may be offline.',
    description,
  },
  {
    id: "gui.collaboration.timedOut",
    defaultMessage: 'Connection to room "{room}" timed out. Host may not be available.',
    description,
  },
  {
    id: "gui.collaboration.noPath",
    defaultMessage: "ICE connection failed after {count} attempts. This may be a network issue.",
    description,
  },
  {
    id: "gui.collaboration.notOpened",
    defaultMessage: 'Failed to connect to room "{room}". Please check the room name.',
    description,
  },
  { id: "gui.collaboration.serverLost", defaultMessage: "Lost connection to server.", description },
  { id: "gui.collaboration.serverSilent", defaultMessage: "The server did not answer.", description },
  {
    id: "gui.collaboration.notLoaded",
    defaultMessage: "The project of this room could not be loaded.",
    description,
  },
  { id: "gui.collaboration.hostLoads", defaultMessage: "Waiting for host to load project...", description },
  { id: "gui.collaboration.receiving", defaultMessage: "Receiving the project...", description },
  { id: "gui.collaboration.loadingExtensions", defaultMessage: "Loading extensions...", description },
  { id: "gui.collaboration.waitingForClients", defaultMessage: "Waiting for {count} clients...", description },
  { id: "gui.collaboration.waitingForHost", defaultMessage: "Waiting for host...", description },
  { id: "gui.collaboration.synchronizing", defaultMessage: "Synchronizing with all clients...", description },
]);
