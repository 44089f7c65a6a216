import { type ChatRequest, type ChatResponse, ProviderError } from "./stream.ts";
import type { ApiMessage } from "./types.ts";

/** Something that many models take and others refuse, which would stop the whole conversation. */
interface Extra {
  isIn(request: ChatRequest): boolean;
  isMeant(refusal: string): boolean;
  leaveOut(request: ChatRequest): ChatRequest;
  /** Models that have refused it since the page was opened. */
  refusedBy: Set<string>;
}

const UNSEEN = "[The pictures are not here, since this model takes none. Say so if they matter.]";

const withoutPictures = ({ images, ...message }: ApiMessage): ApiMessage =>
  images ? { ...message, content: `${message.content}\n\n${UNSEEN}` } : message;

const withoutThoughts = ({
  anthropic_content_blocks: _blocks,
  reasoning: _thoughts,
  reasoning_content: _content,
  ...message
}: ApiMessage): ApiMessage => message;

const extras: readonly Extra[] = [
  {
    isIn: ({ enableReasoning }) => enableReasoning === true,
    isMeant: (refusal) => /reasoning|thinking/i.test(refusal),
    leaveOut: (request) => ({
      ...request,
      enableReasoning: false,
      messages: request.messages.map(withoutThoughts),
    }),
    refusedBy: new Set(),
  },
  {
    isIn: ({ messages }) => messages.some(({ images }) => images),
    // Refusals of pictures have no word in common.
    isMeant: () => true,
    leaveOut: (request) => ({ ...request, messages: request.messages.map(withoutPictures) }),
    refusedBy: new Set(),
  },
];

/** Asks a model, and again without what it seems to refuse: to think, or to look at pictures. */
export async function askForLess(
  request: ChatRequest,
  ask: (request: ChatRequest) => Promise<ChatResponse>,
): Promise<ChatResponse> {
  const name = `${request.agent.baseUrl} ${request.agent.modelName}`;
  const known = extras.find((extra) => extra.refusedBy.has(name) && extra.isIn(request));
  if (known) return askForLess(known.leaveOut(request), ask);
  try {
    return await ask(request);
  } catch (error) {
    const refusal = error instanceof ProviderError && error.failure === "other" ? error.message : null;
    const refused = extras.find((extra) => refusal !== null && extra.isIn(request) && extra.isMeant(refusal));
    if (!refused) throw error;
    const response = await askForLess(refused.leaveOut(request), ask);
    refused.refusedBy.add(name);
    return response;
  }
}
