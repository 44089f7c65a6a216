/*
 * Runs the conversation in a real browser page and checks what cannot be seen without layout:
 * scrolling, heights, elements that survive, and time taken. Each test opens the page, which puts
 * a conversation on `globalThis`, and then hands it whole lists of messages through `show`, as a
 * growing reply would. What is passed to `evaluate` runs in the page and sees nothing of the
 * test's variables but its argument.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { openPage } from "#testing/page.ts";
import type { ChatMessage } from "../chat/types.ts";
import type { openConversation as Open } from "./testing.tsx";

/**
 * It exists in the page and not here, so just its type is imported.
 */
declare const openConversation: typeof Open;
declare global {
  // `var`, since `let` and `const` would not make it a property of `globalThis`.
  var conversation: ReturnType<typeof Open>;
}

async function open(look: Parameters<typeof Open>[0] = {}) {
  const opened = await openPage("zorbel-gui/src/addons/entries/kelvraagent/conversation/testing.html");
  await opened.page.evaluate((given) => {
    globalThis.conversation = openConversation(given);
  }, look);
  return opened;
}

/**
 * `evaluate` takes a single argument, hence the pair.
 */
const show = (page: Page, messages: readonly ChatMessage[], isGenerating = false) =>
  page.evaluate(([list, isComing]) => conversation.show(list, isComing), [messages, isGenerating] as const);

const asked: ChatMessage = { id: "1", role: "user", content: "Tell me a story" };
/**
 * `more` is spread last, so it can replace the id or the content as well.
 */
const reply = (content: string, more: Partial<ChatMessage> = {}): ChatMessage => {
  return { id: "2", role: "assistant", content, ...more };
};
/**
 * Counts from 0: `paragraphs(33)` ends with part 32.
 */
const paragraphs = (count: number) => Array.from({ length: count }, (_, i) => `Once, part ${i}.`).join("\n\n");

/** After the frame in which what was shown is laid out. */
const settle = (page: Page) =>
  page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))));

const distanceToEnd = (page: Page) =>
  page.evaluate(() => {
    // The build adds to class names, so just their beginning is matched. A distance of 0 means the
    // end is in view; rounding is needed as `scrollTop` may be a fraction.
    const { clientHeight, scrollHeight, scrollTop } = document.querySelector('[class^="message-list_scroller"]')!;
    return Math.round(scrollHeight - clientHeight - scrollTop);
  });

test("markup of a reply shows as text, loads nothing, and links lead only outside", async () => {
  const { errors, page } = await open();
  const requests: string[] = [];
  // Listening starts after the page has loaded, so its own files do not count.
  page.on("request", (request) => requests.push(request.url()));
  const text = `<script>document.title = "run"</script> <img src=x onerror="document.title = 'run'">

![a cat](https://example.com/cat.png) [bad](javascript:document.title='run') [own](#project) [good](https://example.com/)

<iframe src="https://example.com/"></iframe>

A note[^1].

[^1]: Of its own.`;
  await show(page, [asked, reply(text)]);
  await page.getByText('<script>document.title = "run"</script>').waitFor();
  const links = await page.locator("a").evaluateAll((all) => all.map((a) => [a.textContent, a.getAttribute("href")]));
  // The picture has become a link to its address. The links to a script and to a place in the page
  // itself are missing, as is any for the footnote.
  expect(links).toEqual([
    ["a cat", "https://example.com/cat.png"],
    ["good", "https://example.com/"],
  ]);
  // The page's own scripts have a `src`; one that came from the reply would not.
  expect(await page.locator("script:not([src]), img, iframe").count()).toBe(0);
  expect(requests).toEqual([]);
  expect(errors).toEqual([]);
});

// Sizes and nestings that are costly for a parser of markup. The first is 400,000 times five
// characters, so two million.
test.each([
  ["two million letters", "word ".repeat(400_000)],
  ["a table of 10,000 rows", `|a|b|\n|-|-|\n${"|1|2|\n".repeat(10_000)}`],
  ["half a million paragraphs", "a\n\n".repeat(500_000)],
  ["quotes in quotes", `${">".repeat(100_000)}a\n\n${">".repeat(900)}a`],
  ["lists in lists", `${"1. ".repeat(100_000)}a\n\n${"1. ".repeat(900)}a`],
  ["stress in stress", `${"*a _b ".repeat(240)}${"b_ a*".repeat(240)}`],
])("%s hold the window for no longer than a moment", async (_name, text) => {
  const { errors, page } = await open();
  const longest = await page.evaluate(
    async ([question, answer]) => {
      const times: number[] = [];
      const frame = () => new Promise(requestAnimationFrame);
      // Once as a reply that is coming in and once as a finished one, since the two may be drawn
      // in different ways.
      for (const isGenerating of [true, false]) {
        const start = performance.now();
        conversation.show([question, answer], isGenerating);
        // Three frames, so that work put off to the next frames is measured too.
        for (let i = 0; i < 3; i++) await frame();
        times.push(performance.now() - start);
      }
      return Math.max(...times);
    },
    [asked, reply(text)] as const,
  );
  // Read as a whole, each of them takes from several seconds to minutes.
  expect(longest).toBeLessThan(2000);
  expect(errors).toEqual([]);
});

test("a growing reply stays in view until somebody scrolls up, and again from its end on", async () => {
  const { page } = await open();
  // `grow` adds three paragraphs before it shows the reply, so the first call shows 33 and the
  // second 36.
  let length = 30;
  const grow = async () => {
    await show(page, [asked, reply(paragraphs((length += 3)))], true);
    await settle(page);
    return distanceToEnd(page);
  };
  await grow();
  expect(await grow()).toBe(0);

  // The wheel acts on what is under the pointer, so it has to be over the list first.
  await page.getByText("Once, part 33.").hover();
  const scrollBy = async (pixels: number) => {
    const before = await distanceToEnd(page);
    await page.mouse.wheel(0, pixels);
    // Scrolling takes time, so this waits for the place it should reach. From the end, -60 gives 0
    // + 60 = 60, and going down stops at 0.
    await expect.poll(() => distanceToEnd(page)).toBe(Math.max(0, before - pixels));
  };
  await scrollBy(-60);
  const place = () => page.getByText("Once, part 30.").evaluate((element) => element.getBoundingClientRect().top);
  const top = await place();
  // The 60 pixels from before and the three new paragraphs: the list did not follow, and what the
  // user reads stayed where it was.
  expect(await grow()).toBeGreaterThan(100);
  expect(await place()).toBe(top);

  // Leaves exactly 10 pixels to the end. That is not the end yet, so the list must still not
  // follow.
  await scrollBy((await distanceToEnd(page)) - 10);
  expect(await grow()).toBeGreaterThan(10);
  // More than what is left, so it stops at the end, and following starts again.
  await scrollBy(1000);
  expect(await grow()).toBe(0);

  // Away from the end again, which brings up the button that the next step presses.
  await scrollBy(-300);
  await page.getByRole("button", { name: "Back to the bottom" }).click();
  // On its way it may find the end much further down.
  length += 500;
  // 503 more paragraphs have come in during the way down. Soon after, the list must be close to
  // the new end, and in a while right at it.
  expect(await grow()).toBeLessThan(1200);
  await expect.poll(() => distanceToEnd(page)).toBe(0);
});

test("what stands there keeps its elements while a reply grows and when it ends", async () => {
  const { page } = await open();
  const before = [asked, reply("Earlier **words**"), { ...asked, id: "3" }];
  // It ends in an unfinished paragraph, which the next step continues with a word in stress.
  const text = "First *part*.\n\n```js\nlet a = 1;\n```\n\n- one\n- two\n\nLast";
  await show(page, [...before, { ...reply(text), id: "4" }], true);
  // A handle keeps the very elements in the page: one `strong`, one `em`, one `pre` and two `li`,
  // so five.
  const elements = await page.evaluateHandle(() => [...document.querySelectorAll("strong, em, pre, li")]);
  await show(page, [...before, { ...reply(`${text} *words*.\n\nAnd more`), id: "4" }], true);
  await show(page, [...before, { ...reply(`${text} *words*.\n\nAnd more.`), id: "4" }]);
  await page.getByText("And more.").waitFor();
  // An element that was drawn anew would have left the page, even if its successor looks the same.
  expect(await elements.evaluate((all) => all.map((element) => element.isConnected))).toEqual(Array(5).fill(true));
});

test("a growing reply never gets shorter", async () => {
  const { page } = await open();
  // Full of beginnings that read differently until their end is there: open stress and links, a
  // table before its second line, code without its closing fence, and dashes that could make a
  // heading of the line above.
  const text = `Done, it **flies** now.
- \`one\`
- [two](https://example.com/)

## Next
| Block | What it does |
|-------|--------------|
| move  | walks        |

Press the flag
---
1. Fly
   \`\`\`js
   let a = 1;
   \`\`\`
2. Land

\`\`\`
say("Hi");
\`\`\`
End`;
  // The whole loop runs inside the page, since a call from the test for each letter would be slow.
  const heights = await page.evaluate(
    ([question, answer]) =>
      Array.from(answer.content, (_letter, i) => {
        const content = answer.content.slice(0, i + 1);
        // Every beginning of the text counts as coming in, and the last, full one as finished, so
        // the step to the end is checked too.
        conversation.show([question, { ...answer, content }], i + 1 < answer.content.length);
        // Measured right after `show`, with no frame between; `offsetHeight` makes the browser lay
        // out at once.
        return document.querySelector<HTMLElement>('[class^="reply_reply"]')!.offsetHeight;
      }),
    [asked, reply(text)] as const,
  );
  // A failure names the last 20 characters shown and the pixels lost. The first height has none
  // before it, and a comparison with `undefined` is false.
  const shrunk = heights.flatMap((height, i) =>
    height < heights[i - 1]! ? [[text.slice(0, i + 1).slice(-20), heights[i - 1]! - height]] : [],
  );
  expect(shrunk).toEqual([]);
});

test("one press takes back what the last reply has changed", async () => {
  const { page } = await open();
  const call = { id: "a", type: "function", function: { name: "deleteSprite", arguments: "{}" } } as const;
  // The result belongs to the call through `tool_call_id`, and its content names the sprite for
  // the list.
  const done: ChatMessage = {
    id: "3",
    role: "tool",
    tool_call_id: "a",
    content: '{"success":true,"targetName":"Pip"}',
  };
  const messages = [asked, reply("", { tool_calls: [call] }), done];
  await show(page, messages, true);
  const undo = page.getByRole("button", { name: "Undo these changes" });
  // While the reply is coming in there is nothing to take back yet.
  expect(await undo.count()).toBe(0);
  await show(page, messages);
  expect(await page.getByRole("listitem").last().textContent()).toBe("Delete a sprite Pip");
  await undo.click();
  // The way back leads to the user's message, so its id is expected and not that of the reply.
  expect(await page.evaluate(() => conversation.reverted)).toEqual([asked.id]);
});

test("thoughts show while they come in, fold once, and stay as the user leaves them", async () => {
  const { page } = await open();
  await show(page, [asked, reply("")], true);
  await page.getByText("The model is thinking it through...").waitFor();
  // A start without an end: the thoughts are still coming in, and so they are unfolded.
  const thinking = reply("", { reasoning: "A dragon, perhaps", reasoningStartedAt: 1000 });
  await show(page, [asked, thinking], true);
  await page.getByText("A dragon, perhaps").waitFor();
  // From 1000 to 4420 are 3420 milliseconds, the 3.42 s on the button. The answer has begun, which
  // folds the thoughts.
  const told = { ...thinking, content: "A dragon", reasoningEndedAt: 4420 };
  await show(page, [asked, told], true);
  await page.getByText("A dragon, perhaps").waitFor({ state: "detached" });
  await page.getByRole("button", { name: "Thought for 3.42 s" }).click();
  // The user has unfolded them by now, so neither more text nor the end of the reply may fold them
  // again.
  await show(page, [asked, { ...told, content: "A dragon lived here" }]);
  await page.getByText("A dragon, perhaps").waitFor();
});
