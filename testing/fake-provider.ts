import { once } from "node:events";
import http from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as wait } from "node:timers/promises";

/** One thing that the model does in its reply. Arguments given as a text go out as they are, even half of some. */
export type Step =
  | { text: string }
  | { reasoning: string }
  | { call: string; args?: object | string }
  | { wait: number }
  /** The reply has reached its limit of tokens. */
  | "cut"
  /** The connection breaks. */
  | "break";

/** A text alone is a reply too. `refuse` answers with a status such as 401, 402 or 429 instead. */
export type Reply = string | readonly Step[] | { refuse: number; message: string };

export interface ProviderRequest {
  headers: http.IncomingHttpHeaders;
  body: { model: string; messages: { role: string; content: string }[]; [more: string]: unknown };
}

export interface FakeProvider {
  /** What goes into the address field of the settings. */
  baseUrl: string;
  requests: ProviderRequest[];
  /** Adds replies to those that still wait, one for each request: after tool calls the model is asked again. */
  reply(...replies: Reply[]): void;
  stop(): Promise<void>;
}

interface Options {
  port?: number;
  /** Every other one is refused. Without it all are welcome. */
  key?: string;
  models?: readonly string[];
  /** Milliseconds between two pieces, and how many letters each has. */
  pace?: number;
  letters?: number;
}

/** A model provider for this computer only, of the widespread form of chat completions, that says what it is told to. */
export async function startFakeProvider(options: Options = {}): Promise<FakeProvider> {
  const { port = 0, key, models = ["fake-large", "fake-small"], pace = 5, letters = 8 } = options;
  const replies: Reply[] = [];
  const requests: ProviderRequest[] = [];

  const server = http.createServer(async (request, response) => {
    response.setHeader("Access-Control-Allow-Origin", "*");
    response.setHeader("Access-Control-Allow-Headers", "*, Authorization");
    const refuse = (status: number, message: string) =>
      void response
        .writeHead(status, { "Content-Type": "application/json" })
        .end(JSON.stringify({ error: { message } }));
    if (request.method === "OPTIONS") return void response.writeHead(204).end();
    if (key && request.headers.authorization !== `Bearer ${key}`) return refuse(401, "Incorrect API key provided.");
    if (request.url === "/v1/models") return void response.end(JSON.stringify({ data: models.map((id) => ({ id })) }));
    if (request.url !== "/v1/chat/completions") return refuse(404, "Not found");

    let text = "";
    for await (const part of request.setEncoding("utf8")) text += part;
    requests.push({ headers: request.headers, body: JSON.parse(text) });
    const reply = replies.shift() ?? { refuse: 500, message: "This provider was told no further reply." };
    if (typeof reply === "object" && "refuse" in reply) return refuse(reply.refuse, reply.message);
    response.writeHead(200, { "Content-Type": "text/event-stream" });
    await stream(response, typeof reply === "string" ? [{ text: reply }] : reply);
  });

  async function stream(response: http.ServerResponse, steps: readonly Step[]): Promise<void> {
    let calls = 0;
    const send = (delta: object, finish: string | null = null) =>
      response.write(`data: ${JSON.stringify({ choices: [{ index: 0, delta, finish_reason: finish }] })}\n\n`);
    const sendInPieces = async (text: string, deltaOf: (piece: string) => object) => {
      const characters = Array.from(text);
      for (let i = 0; i < characters.length && !response.destroyed; i += letters) {
        send(deltaOf(characters.slice(i, i + letters).join("")));
        if (pace) await wait(pace);
      }
    };
    for (const step of steps) {
      if (response.destroyed) return;
      if (step === "break") return void response.destroy();
      if (step === "cut") {
        send({}, "length");
        return void response.end("data: [DONE]\n\n");
      }
      if ("wait" in step) await wait(step.wait);
      else if ("text" in step) await sendInPieces(step.text, (content) => ({ content }));
      else if ("reasoning" in step) await sendInPieces(step.reasoning, (piece) => ({ reasoning_content: piece }));
      else {
        const { args = {}, call: name } = step;
        const index = calls++;
        const id = `call-${requests.length}-${index}`;
        send({ tool_calls: [{ index, id, type: "function", function: { name, arguments: "" } }] });
        const text = typeof args === "string" ? args : JSON.stringify(args);
        await sendInPieces(text, (piece) => ({ tool_calls: [{ index, function: { arguments: piece } }] }));
      }
    }
    send({}, calls ? "tool_calls" : "stop");
    response.end("data: [DONE]\n\n");
  }

  server.listen(port, "127.0.0.1");
  await once(server, "listening");
  return {
    baseUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1`,
    requests,
    reply: (...more) => void replies.push(...more),
    async stop() {
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
    },
  };
}
