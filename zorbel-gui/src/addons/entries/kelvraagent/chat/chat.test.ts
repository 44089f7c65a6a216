/*
 * Runs ChatLoop against a local HTTP server that plays the model provider, and compares both what
 * the loop publishes and what the server received. A test queues its answers with the helper that
 * starts the server, lets the loop talk to it until it ends, and then reads the recorded requests
 * and the last published list. The server sits in one variable shared by the whole module and is
 * closed after each test, so a test starts at most one. The tests of wrong addresses need no
 * server, and the last one checks the exported text on messages made by hand.
 */
import http from "node:http";
import type { AddressInfo } from "node:net";
import { afterEach, expect, test } from "vitest";
import { ChatLoop } from "./chat-loop.ts";
import { conversationText } from "./export.ts";
import type { ChatAttachment, ChatMessage, FlattenedModel } from "./types.ts";

/**
 * The second argument is the parsed body, not the raw request. A promise that is returned is
 * awaited, so an answer may write its pieces over time.
 */
type Answer = (response: http.ServerResponse, request: any) => void | Promise<void>;

let server: http.Server | undefined;
// Some tests start no server of their own, hence the optional call.
afterEach(() => server?.close());

/**
 * The key has ten characters on purpose of the masking: ChatLoop replaces a key by *** if it is
 * longer than seven, so a shorter one here would show up in the expected error texts.
 */
const model: FlattenedModel = {
  id: "1",
  agentId: "1",
  provider: "custom",
  apiKey: "secret-key",
  modelName: "model",
  displayName: "Model",
};

/** A provider that gives these answers one after another. */
async function provider(name: string, ...answers: Answer[]) {
  // The array is handed out while it is still empty and filled as requests arrive, so tests must
  // read it after the chat has ended.
  const requests: any[] = [];
  server = http.createServer(async (request, response) => {
    let text = "";
    for await (const part of request) text += part;
    const body = JSON.parse(text);
    requests.push({ url: request.url, headers: request.headers, body });
    // The request was pushed just before, so the first one takes answers[0]. There is no answer
    // for a request beyond the queue: the call would throw and leave the client waiting. The
    // number of answers is therefore also the number of requests that a test permits.
    await answers[requests.length - 1]!(response, body);
  });
  // Port 0 lets the system pick a free one. The port is known once the server listens, so the
  // address below can't be read before this promise resolves.
  await new Promise<void>((resolve) => server!.listen(0, "127.0.0.1", resolve));
  const baseUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1/`;
  const agent = { ...model, provider: name, baseUrl };
  return { agent, requests };
}

/** Sends records as a stream, cut in the middle of words and letters. */
const stream =
  (records: unknown[], end = ""): Answer =>
  async (response) => {
    // Cutting bytes and not characters is what splits letters: 你 takes three bytes in UTF-8, so a
    // piece may end after its first or second. A reader that decoded every piece by itself would
    // produce broken text.
    const bytes = Buffer.from(
      `${records.map((record) => `event: x\r\ndata: ${JSON.stringify(record)}\r\n\r\n`).join("")}${end}`,
    );
    for (let i = 0; i < bytes.length; i += 37) {
      response.write(bytes.subarray(i, i + 37));
      // Gives the event loop a turn after each write, so that the pieces can leave one by one
      // instead of as a single block.
      await new Promise((resolve) => setImmediate(resolve));
    }
    response.end();
  };

/**
 * Puts each delta into a record of its own and closes with the end mark of this protocol. Tests of
 * a broken stream call stream directly, since without that mark or a finish_reason the reply
 * counts as unfinished.
 */
const openAI = (...deltas: unknown[]) =>
  stream(
    deltas.map((delta) => ({ choices: [{ delta }] })),
    "data: [DONE]\n",
  );
/**
 * The closing event is added here, so callers list just the blocks.
 */
const anthropic = (...events: unknown[]) => stream([...events, { type: "message_stop" }]);

/**
 * Resolves even when the provider fails, because ChatLoop.start turns errors into a last message
 * with a failure. Tests thus look at the end of the list instead of expecting a rejection. There
 * are no tools, so a call that is run gives "Error: Tool … not found", which is enough to follow a
 * result back to the model.
 */
async function chat(
  agent: FlattenedModel,
  options: {
    signal?: AbortSignal;
    attachments?: ChatAttachment[];
    earlier?: ChatMessage[];
    onPublish?(messages: ChatMessage[]): void;
  } = {},
) {
  // Every publish hands over the complete list, so the latest one replaces the one before.
  // ChatLoop flushes a pending update before start resolves, which makes this the final state.
  let conversation: ChatMessage[] = [];
  const loop = new ChatLoop({
    agent,
    enableReasoning: true,
    tools: null,
    signal: options.signal ?? new AbortController().signal,
    messages: [
      ...(options.earlier ?? []),
      { id: "1", role: "user", content: "你好", attachments: options.attachments },
    ],
    publish(messages) {
      conversation = messages;
      options.onPublish?.(messages);
    },
  });
  await loop.start();
  return conversation;
}

// The pieces of the call must add up: "list" and "Files" give the name, "{" and "}" the arguments.
// The last piece has neither index nor id and belongs to the call begun before it. Since the call
// has an id, the loop asks a second time, which uses the second answer.
test("a provider of the widespread form streams text, reasoning and calls in pieces", async () => {
  const { agent, requests } = await provider(
    "custom",
    openAI(
      { reasoning_details: [{ text: "Hm" }] },
      { content: "写" },
      { tool_calls: [{ index: 0, id: "a", function: { name: "list", arguments: "" } }] },
      { tool_calls: [{ index: 0, function: { name: "Files", arguments: "{" } }] },
      { tool_calls: [{ function: { arguments: "}" } }] },
    ),
    openAI({ content: "完成" }),
  );
  const conversation = await chat(agent);
  expect(conversation).toMatchObject([
    { role: "user" },
    {
      role: "assistant",
      content: "写",
      reasoning: "Hm",
      tool_calls: [{ id: "a", function: { name: "listFiles", arguments: "{}" } }],
    },
    { role: "tool", tool_call_id: "a", content: "Error: Tool listFiles not found" },
    { role: "assistant", content: "完成" },
  ]);
  expect(requests[0]).toMatchObject({ url: "/v1/chat/completions", headers: { authorization: "Bearer secret-key" } });
  // The first message is the system prompt. Behind the question, the reply must go back with its
  // reasoning and its call, directly followed by the result.
  expect(requests[1].body.messages.slice(1)).toMatchObject([
    { role: "user", content: "你好" },
    { role: "assistant", reasoning_content: "Hm", tool_calls: [{ id: "a" }] },
    { role: "tool", tool_call_id: "a" },
  ]);
});

test("a provider with content blocks gets its signed thoughts back, and results in one message", async () => {
  const { agent, requests } = await provider(
    "anthropic",
    anthropic(
      { type: "content_block_start", index: 0, content_block: { type: "thinking", thinking: "" } },
      { type: "content_block_delta", index: 0, delta: { type: "thinking_delta", thinking: "Hm" } },
      { type: "content_block_delta", index: 0, delta: { type: "signature_delta", signature: "signed" } },
      { type: "content_block_start", index: 1, content_block: { type: "redacted_thinking", data: "hidden" } },
      // Sent back, it would be refused with all the rest.
      { type: "content_block_start", index: 2, content_block: { type: "text", text: "\n\n" } },
      {
        type: "content_block_start",
        index: 3,
        // Some servers give what they know at first, and then all of it once more.
        content_block: { type: "tool_use", id: "a", name: "readFile", input: { path: "" } },
      },
      { type: "content_block_delta", index: 3, delta: { type: "input_json_delta", partial_json: '{"path":' } },
      { type: "content_block_delta", index: 3, delta: { type: "input_json_delta", partial_json: '"/stage.js"}' } },
    ),
    anthropic({ type: "content_block_start", index: 0, content_block: { type: "text", text: "Done" } }),
  );
  const conversation = await chat(agent);
  expect(conversation.at(-1)).toMatchObject({ role: "assistant", content: "Done" });
  expect(requests[0]).toMatchObject({ url: "/v1/messages", headers: { "x-api-key": "secret-key" } });
  // The provider counts thoughts as part of max_tokens and refuses a budget that is not below it.
  expect(requests[0].body.thinking.budget_tokens).toBeLessThan(requests[0].body.max_tokens);
  // Here slice(1) passes over the user's question, as the system prompt is not in this list.
  // toEqual compares the blocks exactly, so the blank text block would fail the test if it came
  // back. The input must be the one from the two deltas, not the first {"path":""} nor both
  // joined.
  expect(requests[1].body.messages.slice(1)).toEqual([
    {
      role: "assistant",
      content: [
        { type: "thinking", thinking: "Hm", signature: "signed" },
        { type: "redacted_thinking", data: "hidden" },
        { type: "tool_use", id: "a", name: "readFile", input: { path: "/stage.js" } },
      ],
    },
    { role: "user", content: [{ type: "tool_result", tool_use_id: "a", content: "Error: Tool readFile not found" }] },
  ]);
});

// Both blocks come with the index null and must still stay two: a thought and a call. The thought
// goes back without a signature field, as none was received.
test("a provider that signs no thoughts gets them back all the same", async () => {
  const { agent, requests } = await provider(
    "custom_anthropic",
    anthropic(
      { type: "content_block_start", index: null, content_block: { type: "thinking", thinking: "Hm" } },
      { type: "content_block_start", index: null, content_block: { type: "tool_use", id: "a", name: "listFiles" } },
    ),
    anthropic({ type: "content_block_start", index: 0, content_block: { type: "text", text: "Done" } }),
  );
  await chat(agent);
  expect(requests[1].body.messages[1].content[0]).toEqual({ type: "thinking", thinking: "Hm" });
});

/**
 * Can serve several tests and requests, since stream builds and cuts its bytes anew at each call.
 */
const done = anthropic({ type: "content_block_start", index: 0, content_block: { type: "text", text: "Done" } });

test.each([
  ["custom", openAI({ content: "Done" }), { content: "Hello", reasoning_content: "Hm" }],
  [
    "custom_anthropic",
    done,
    {
      content: [
        { type: "thinking", thinking: "Hm" },
        { type: "text", text: "Hello" },
      ],
    },
  ],
])(
  "%s learns what another provider has thought and said, and nothing of a reply without a word",
  async (name, answer, reply) => {
    const { agent, requests } = await provider(name, answer);
    const earlier: ChatMessage[] = [
      { id: "a", role: "user", content: "Hi" },
      { id: "b", role: "assistant", content: "", reasoning: "" },
      { id: "c", role: "assistant", content: "Hello", reasoning: "Hm" },
    ];
    await chat(agent, { earlier });
    // One form carries the system prompt in this list and the other does not. Without it, the same
    // expectation fits both: the old question, the one reply with words, and the new question. The
    // empty reply "b" must be gone.
    const sent = requests[0].body.messages.filter(({ role }: { role: string }) => role !== "system");
    expect(sent).toEqual([expect.anything(), { role: "assistant", ...reply }, expect.anything()]);
  },
);

// The smallest budget that the provider accepts is 1024 tokens. A limit of 1000 has no room for
// it, so thinking is left out altogether; 1500 takes the minimum and leaves 476 for the answer;
// without a limit the budget is 2048.
test.each([
  [1000, undefined],
  [1500, 1024],
  [undefined, 2048],
])("a reply of at most %s tokens has %s of them for thoughts", async (maxTokens, budget) => {
  const { agent, requests } = await provider("anthropic", done);
  await chat({ ...agent, maxTokens });
  expect(requests[0].body.thinking?.budget_tokens).toBe(budget);
});

// Covers refusals by status, errors inside a stream, streams that end too early, and answers that
// are no stream. The line ": waiting" is a comment in an event stream and so counts as no data.
// The reply "\n" is blank after trimming, and ChatLoop then throws an error with an empty text, so
// just "Error: " is expected there.
test.each<[string, Answer, string]>([
  [
    "refuses",
    (response) => void response.writeHead(401, "Unauthorized").end("The key secret-key is wrong"),
    "API Error: 401 Unauthorized - The key *** is wrong",
  ],
  ["reports a failure", stream([{ error: { message: "overloaded" } }]), "overloaded"],
  ["stops in the middle", stream([{ choices: [{ delta: { content: "Half" } }] }]), "Stream ended unexpectedly"],
  [
    "gives up before the first word",
    (response) => void response.writeHead(200, { "Content-Type": "text/event-stream" }).end(": waiting\n\n"),
    "Stream ended unexpectedly",
  ],
  ["answers with a page", (response) => void response.end("<html>Welcome</html>"), "What answers at http://127.0.0.1"],
  ["has nothing to say", openAI({ content: "\n" }), ""],
  ["refuses without a stream", (response) => void response.end('{"error":{"message":"no money"}}'), "no money"],
])("a provider that %s ends the reply with a clear text", async (_name, answer, message) => {
  const { agent } = await provider("openai", answer);
  // The error is an entry of its own behind the reply, so "Half" may stay in the list and the last
  // message is still the error.
  const last = (await chat(agent)).at(-1)!;
  expect(last.role).toBe("assistant");
  expect(last.content).toContain(`Error: ${message}`);
});

// The status alone does not decide: 429 can mean an empty balance or a busy server, 400 a
// conversation too long or an unknown model, and 404 an unknown model or a wrong address. The text
// of the body tells them apart, except for 402, which is enough without one. One answer is queued
// for each case, so such a refusal must not lead to another request.
test.each([
  [401, "The key is wrong", "key"],
  [402, "", "balance"],
  [429, '{"error":{"message":"You exceeded your current quota"}}', "balance"],
  [429, "Slow down", "busy"],
  [400, '{"error":{"message":"This model\'s maximum context length is 65536 tokens"}}', "long"],
  [404, '{"error":{"message":"The model x does not exist"}}', "model"],
  [400, '{"error":{"message":"Model Not Exist"}}', "model"],
  [404, "<h1>Not found</h1>", "other"],
  [404, '{"error":{"message":"Invalid URL (POST /v2/chat/completions)"}}', "other"],
])("a refusal with %i and %j says what helps", async (status, text, failure) => {
  const { agent } = await provider("openai", (response) => void response.writeHead(status).end(text));
  const last = (await chat(agent)).at(-1)!;
  expect(last.failure).toBe(failure);
  // The hint that the address may belong to no model provider has to appear for "other" and for no
  // other kind of failure.
  expect(last.content.includes("no model provider")).toBe(failure === "other");
});

// The character • lies beyond code 255 and can't be part of a header, so the second chat has to
// fail before it reaches the server, which has one answer queued.
test("a key is sent without the blanks around it, and one that is none is said to be wrong", async () => {
  const { agent, requests } = await provider("openai", openAI({ content: "Hm" }));
  await chat({ ...agent, apiKey: " secret-key " });
  expect(requests[0].headers.authorization).toBe("Bearer secret-key");
  // As websites shorten it.
  expect((await chat({ ...agent, apiKey: "sk-••••1234" })).at(-1)!.failure).toBe("key");
});

// No server is started. The first address lacks its scheme and the second is missing; both are
// rejected for their form. The third is well formed, so it gets the text about a provider that
// does not answer.
test.each([
  ["api.example.com/v1", 'The address of the provider, "api.example.com/v1/chat/completions", is no web address.'],
  [undefined, "is no web address."],
  ["http://127.0.0.1:9/v1", "Nobody answers at http://127.0.0.1:9/v1/chat/completions."],
])("a provider whose address is %s is said to be wrong", async (baseUrl, message) => {
  const conversation = await chat({ ...model, baseUrl });
  expect(conversation.at(-1)!.content).toContain(message);
});

/**
 * The content is the description in words, and the image a data URL. Providers with content blocks
 * want its two halves apart, as media_type and data.
 */
const picture: ChatAttachment = {
  id: "1",
  name: "cat.png",
  kind: "image",
  content: "A picture",
  image: "data:image/png;base64,AAAA",
};
const asText = "你好\n\n=== Attachments ===\n[Attachment 1] cat.png (image):\nA picture";

test.each([
  ["custom", openAI({ content: "A cat" }), { type: "image_url", image_url: { url: picture.image } }],
  [
    "anthropic",
    anthropic({ type: "content_block_start", content_block: { type: "text", text: "A cat" } }),
    { type: "image", source: { type: "base64", media_type: "image/png", data: "AAAA" } },
  ],
])("a picture goes to %s as one", async (name, answer, part) => {
  const { agent, requests } = await provider(name, answer);
  const conversation = await chat(agent, { attachments: [picture] });
  expect(requests[0].body.messages.at(-1).content).toEqual([{ type: "text", text: asText }, part]);
  expect(conversation.at(-1)!.content).toBe("A cat");
});

// Two chats make three requests: the picture is sent and refused, the same question is repeated as
// text, and the second chat starts with text at once. Each chat creates a new ChatLoop, so what
// was learned has to outlive the loop.
test("a model that takes no pictures is asked without them from then on", async () => {
  const refuse: Answer = (response) => void response.writeHead(400).end("unknown variant `image_url`");
  const { agent, requests } = await provider("custom", refuse, openAI({ content: "Hm" }), openAI({ content: "Hm" }));
  for (let i = 0; i < 2; i++) await chat(agent, { attachments: [picture] });
  const sent = requests.map(({ body }) => body.messages.at(-1).content);
  expect(sent).toEqual([expect.any(Array), expect.stringContaining(asText), expect.stringContaining("takes none")]);
});

test.each([
  ["openai", "Unrecognized request arguments supplied: include_reasoning, reasoning", openAI({ content: "Hm" })],
  ["anthropic", "This model does not support thinking.", done],
])("a model of %s that cannot think answers all the same", async (name, message, answer) => {
  const refuse: Answer = (response) => void response.writeHead(400).end(JSON.stringify({ error: { message } }));
  const { agent, requests } = await provider(name, refuse, answer, answer);
  const earlier: ChatMessage[] = [
    { id: "a", role: "user", content: "Hi" },
    { id: "b", role: "assistant", content: "Hello", reasoning: "What another model has thought" },
  ];
  for (let i = 0; i < 2; i++) expect((await chat(agent, { earlier })).at(-1)!.failure).toBeUndefined();
  // Looks for the settings of thinking as well as for the old thoughts in the history. After the
  // refusal both must be gone from the repeated request and from the later chat.
  const thinks = requests.map(({ body }) => /"reasoning|"thinking|has thought/.test(JSON.stringify(body)));
  expect(thinks).toEqual([true, false, false]);
});

test("half a character does not keep the conversation from being read", async () => {
  const { agent, requests } = await provider("custom", openAI({ content: "Hm" }));
  await chat(agent, { attachments: [{ ...picture, image: undefined, content: "🐟🐟".slice(0, 3) }] });
  expect(requests[0].body.messages.at(-1).content).toContain("🐟\ufffd");
});

test("a reply that ends in the middle of a call says why, to the model and to the user", async () => {
  // An index of 2 ** 32 is too large for an array element, so calls can't simply be stored in an
  // array at their index. The arguments stop inside a string and do not parse, which together with
  // finish_reason "length" makes ChatLoop answer the call itself instead of running it.
  const call = { index: 2 ** 32, id: "a", function: { name: "applyPatch", arguments: '{"patch":"***' } };
  const { agent, requests } = await provider(
    "custom",
    stream([{ choices: [{ delta: { tool_calls: [call] } }] }, { choices: [{ delta: {}, finish_reason: "length" }] }]),
    openAI({ content: "OK" }),
  );
  const [, reply] = await chat(agent);
  expect(reply!.content).toContain("limit of tokens");
  expect(requests[1].body.messages.at(-1)).toMatchObject({
    role: "tool",
    content: expect.stringContaining("smaller patches"),
  });
});

test("calls with the same id keep each its own result", async () => {
  const call = (index: number, name: string) => ({ index, id: "a", function: { name, arguments: "{}" } });
  const { agent, requests } = await provider(
    "custom",
    openAI({ tool_calls: [call(0, "one"), call(1, "two")] }),
    openAI({ content: "OK" }),
  );
  await chat(agent);
  // Passes over the system prompt and the question. What is left is the reply with both calls,
  // then the results in the order of the calls, which is why names and ids can be compared by
  // position.
  const [{ tool_calls: calls }, ...results] = requests[1].body.messages.slice(2);
  expect(results.map(({ content }: ChatMessage) => content)).toEqual([
    "Error: Tool one not found",
    "Error: Tool two not found",
  ]);
  expect(results.map((result: ChatMessage) => result.tool_call_id)).toEqual(calls.map(({ id }: { id: string }) => id));
});

// The stream has no end mark, so the loop fails before any call is run. The text "Hm" must stay
// while its call is taken out, as no result will follow. "Error:" is six characters long, so the
// slice checks the kind of the last entry without its wording.
test("a call that breaks off with its stream is not shown as running", async () => {
  const call = { index: 0, id: "a", function: { name: "listFiles", arguments: "{" } };
  const { agent } = await provider("custom", stream([{ choices: [{ delta: { content: "Hm", tool_calls: [call] } }] }]));
  const conversation = await chat(agent);
  expect(conversation.map(({ content, tool_calls: calls }) => [content.slice(0, 6), calls])).toEqual([
    ["你好", undefined],
    ["Hm", undefined],
    ["Error:", undefined],
  ]);
});

test("a stop keeps what has arrived", async () => {
  const stopper = new AbortController();
  const { agent } = await provider("openai", (response) => {
    response.write('data: {"choices":[{"delta":{"content":"So far"}}]}\n');
  });
  const conversation = await chat(agent, {
    signal: stopper.signal,
    // The reply is first published with empty content, so this waits for the first text. Stopping
    // publishes once more, and a second abort changes nothing.
    onPublish: (messages) => messages.at(-1)!.content && stopper.abort(),
  });
  expect(conversation).toMatchObject([{ role: "user" }, { role: "assistant", content: "So far" }]);
  // The answer above is never ended, and close alone would leave its connection open.
  server!.closeAllConnections();
});

// The third result is cut and no longer valid JSON, so its state has to be recognised from its
// beginning.
test.each([
  ["", /listFiles \[running\][\s\S]+result: <running\/no result>/],
  ['{"success":true}', /listFiles \[success\]/],
  ['{"success":false,"val\n... [9 more characters.', /listFiles \[error\]/],
])("a call with the result %j is exported with its state", (content, exported) => {
  const call = { id: "a", type: "function", function: { name: "listFiles", arguments: "" } } as const;
  const messages: ChatMessage[] = [
    { id: "1", role: "assistant", content: "", tool_calls: [call] },
    { id: "2", role: "tool", tool_call_id: "a", content },
  ];
  expect(conversationText({ messages })).toMatch(exported);
});
