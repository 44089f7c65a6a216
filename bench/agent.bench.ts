// @bench page
import { addonCode } from "#gui/addons/catalogue.ts";
import { showEditor } from "#gui/addons/testing/editor.tsx";
import { busyFrame, reportFrames, reportWait } from "./frames.ts";

const ADDON = "kelvraagent";
/**
 * Has to be a multiple of four, as a round has four messages: 500 make 125 rounds.
 */
const MESSAGES = 500;
const PIECES_A_SECOND = 100;
const SECONDS = 8;
const QUESTION = "Fly on!";
/**
 * Names under .invalid lead nowhere, so a request that slipped past the replaced fetch would fail.
 */
const PROVIDER = "https://provider.invalid/v1";

const answer = (n: number) => `## Answer ${n}

The bird flies in a **square**: it moves \`${n}\` steps and turns, *four times*.

1. Press the green flag
2. Watch the bird

\`\`\`js
control.repeat({ TIMES: ${n} }, () => {
  motion.movesteps({ STEPS: 100 });
});
\`\`\`

| Block | What it does |
|-------|--------------|
| move  | walks        |

`;

/**
 * Forty added lines, so that each step brings a change of some size into the conversation.
 */
const patch = (n: number) =>
  `*** Begin Patch\n*** Update File: /sprites/Pip.js\n@@\n${`+motion.movesteps({ STEPS: ${n} });\n`.repeat(40)}*** End Patch`;

/** Questions and answers, each with a step that changed the project. */
const messages = Array.from({ length: MESSAGES / 4 }, (_, n) => {
  // The arguments are a string of JSON within the message, as in the chat format of such models,
  // and so is the result below.
  const call = { name: "applyPatch", arguments: JSON.stringify({ patch: patch(n) }) };
  const result = { success: true, changedFiles: ["/sprites/Pip.js"], scriptOperationCount: 1 };
  return [
    { id: `u${n}`, role: "user", content: `Make the bird fly in square ${n}` },
    {
      id: `a${n}`,
      role: "assistant",
      content: "I write it.",
      tool_calls: [{ id: "c", type: "function", function: call }],
    },
    { id: `t${n}`, role: "tool", tool_call_id: "c", name: "applyPatch", content: JSON.stringify(result) },
    { id: `b${n}`, role: "assistant", content: answer(n) },
  ];
}).flat();

/** A model that writes without end, as fast as the quickest do. */
function reply(): Response {
  // 800 pieces of 8 characters need 6400, and forty answers are longer than that, so no piece is
  // empty.
  const text = Array.from({ length: 40 }, (_, n) => answer(n)).join("");
  const encoder = new TextEncoder();
  const body = new ReadableStream({
    async start(controller) {
      const start = performance.now();
      for (let sent = 0; sent < SECONDS * PIECES_A_SECOND; ) {
        await new Promise((done) => setTimeout(done, 1000 / PIECES_A_SECOND));
        // Reckoned by the clock, since timers come late when the page is busy. If 55 milliseconds
        // have gone by, 5.5 are due and the loop below brings the sum to 6, so the rate holds.
        const due = ((performance.now() - start) / 1000) * PIECES_A_SECOND;
        for (; sent < due; sent++) {
          const choices = [{ delta: { content: text.slice(sent * 8, sent * 8 + 8) } }];
          // The empty line ends an event of the stream.
          controller.enqueue(encoder.encode(`data: ${JSON.stringify({ choices })}\n\n`));
        }
      }
      controller.enqueue(encoder.encode("data: [DONE]\n\n"));
      controller.close();
    },
  });
  return new Response(body);
}

/**
 * Looks once a frame and has no limit of its own, so a selector that fits nothing keeps it
 * waiting.
 */
async function find<Found extends HTMLElement>(selector: string): Promise<Found> {
  for (;;) {
    const element = document.querySelector<Found>(selector);
    if (element) return element;
    await busyFrame();
  }
}

/** A long conversation with the agent, while its reply comes in. */
export default async function run(): Promise<void> {
  // Stored before the add-on starts, so that it finds the conversation and the agent at its start.
  localStorage.AI_ASSISTANT_SESSIONS = JSON.stringify([{ id: "1", title: "Birds", messages, updatedAt: 1 }]);
  localStorage.AI_ASSISTANT_CURRENT_SESSION_ID = JSON.stringify("1");
  const models = [{ id: "m", name: "Model", modelId: "model" }];
  const agent = { id: "1", name: "Agent", provider: "custom", baseUrl: PROVIDER, apiKey: "", models };
  localStorage.AI_ASSISTANT_AGENTS = JSON.stringify([agent]);
  // Kept for the requests that go elsewhere, which still have to work.
  const { fetch } = window;
  window.fetch = async (...request) => (String(request[0]).startsWith(PROVIDER) ? reply() : fetch(...request));

  // Leaves the agent as the one add-on, so that the others take no part in the times.
  for (const id of Object.keys(addonCode)) if (id !== ADDON) delete addonCode[id];
  await showEditor();
  await (await import("#gui/addons/bridge.ts")).startAddons({ reload: () => {} });

  const launcher = await find("[data-za-id=addon-kelvraagent] button");
  const open = async () => {
    const start = performance.now();
    launcher.click();
    await find("[class^=composer_] textarea");
    // The field may be found before it is drawn, so the frame belongs to the time.
    await busyFrame();
    return performance.now() - start;
  };
  const first = await open();
  await reportWait(`opening the agent's window with ${MESSAGES} messages, the first time`, first, 200);

  const input = await find<HTMLTextAreaElement>("[class^=composer_] textarea");
  // React overhears what is written past it.
  Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, "value")!.set!.call(input, QUESTION);
  // React listens further up in the document, so the event has to bubble to be heard.
  input.dispatchEvent(new InputEvent("input", { bubbles: true }));
  await busyFrame();
  input.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true }));
  const list = await find("[class^=message-list_column]");
  // The text of the question and the heading of the reply follow each other without a space once
  // the first pieces are shown.
  while (!list.textContent!.includes(`${QUESTION}Answer 0`)) await busyFrame();
  const frames: number[] = [];
  // A second less than the reply lasts, so that the frames fall into the time in which pieces
  // still come.
  const end = performance.now() + (SECONDS - 1) * 1000;
  while (performance.now() < end) frames.push(await busyFrame());
  await reportFrames(`${PIECES_A_SECOND} pieces of a reply a second below ${MESSAGES} messages`, frames);
}
