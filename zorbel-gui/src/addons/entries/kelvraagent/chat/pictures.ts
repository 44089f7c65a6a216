import type { ChatRequest, ChatResponse } from "./stream.ts";
import { ProviderError } from "./stream.ts";
import type { ApiMessage } from "./types.ts";

const UNSEEN = "[The pictures are not here, since this model takes none. Say so if they matter.]";

/** Models that have refused pictures since the page was opened. */
const blind = new Set<string>();

const withoutPictures = ({ images, ...message }: ApiMessage): ApiMessage =>
  images ? { ...message, content: `${message.content}\n\n${UNSEEN}` } : message;

/** Asks a model, and once more without pictures if it seems to refuse these: they would stop the whole conversation. */
export async function askWithPictures(
  request: ChatRequest,
  ask: (request: ChatRequest) => Promise<ChatResponse>,
): Promise<ChatResponse> {
  const { agent, messages } = request;
  const name = `${agent.baseUrl} ${agent.modelName}`;
  const askBlind = () => ask({ ...request, messages: messages.map(withoutPictures) });
  if (blind.has(name)) return askBlind();
  try {
    return await ask(request);
  } catch (error) {
    const isRefusal = error instanceof ProviderError && error.failure === "other";
    if (!isRefusal || !messages.some(({ images }) => images)) throw error;
    const response = await askBlind();
    blind.add(name);
    return response;
  }
}
