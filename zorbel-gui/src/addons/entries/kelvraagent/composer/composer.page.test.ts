/*
 * Runs the composer in a real editor page against a fake model provider. One test hands five files
 * to the file input, removes the one that can't be read, sends the rest and compares the request
 * that reached the provider with the exact text and picture expected. The documents are built in
 * memory by the helpers, so what they contain can be read here beside the expectations.
 */
import { utils, write } from "@e965/xlsx";
import { TextReader, Uint8ArrayWriter, ZipWriter } from "@zip.js/zip.js";
import { afterEach, expect, test } from "vitest";
import { type FakeProvider, startFakeProvider } from "#testing/fake-provider.ts";
import { openEditor } from "../../../testing/open-editor.ts";

/**
 * Kept outside the test, so that the server is stopped even when an expectation fails halfway. It
 * is still undefined if starting it failed.
 */
let provider: FakeProvider | undefined;
afterEach(() => provider?.stop());

async function openAgent() {
  provider = await startFakeProvider();
  const opened = await openEditor({ kelvraagent: {} });
  const { page } = opened;
  const record = { id: "fake", name: "Fake", provider: "custom", baseUrl: provider.baseUrl, apiKey: "" };
  // Has to be stored before the click below opens the window. Without a model the message would be
  // refused and the provider would get no request.
  await page.evaluate(
    (text) => {
      localStorage.AI_ASSISTANT_AGENTS = text;
    },
    JSON.stringify([record]),
  );
  await page.getByTitle("KelvraAgent").click();
  const textBox = page.getByPlaceholder("Type a message");
  await textBox.waitFor();
  return { ...opened, provider, agent: page.getByRole("region", { name: "KelvraAgent" }), textBox };
}

/**
 * The least that a Word file needs for this test: a zip archive with one XML part that holds a
 * single paragraph.
 */
async function documentWith(text: string): Promise<Buffer> {
  const zip = new ZipWriter(new Uint8ArrayWriter());
  const main = "http://schemas.openxmlformats.org/wordprocessingml/2006/main";
  await zip.add(
    "word/document.xml",
    new TextReader(
      `<w:document xmlns:w="${main}"><w:body><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:body></w:document>`,
    ),
  );
  return Buffer.from(await zip.close());
}

/**
 * One sheet named Marks with one row; the name comes back in the expected text as its heading.
 */
function workbookWith(...row: unknown[]): Buffer {
  const book = utils.book_new();
  utils.book_append_sheet(book, utils.aoa_to_sheet([row]), "Marks");
  return write(book, { type: "buffer" });
}

/**
 * Uploaded as bytes and expected back in the request as the same base64 text, which shows that the
 * picture is passed on unchanged.
 */
const pixel = "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";

test("files of all kinds arrive, and a broken one says so", async () => {
  const { agent, errors, page, provider, textBox } = await openAgent();
  const file = (name: string, mimeType: string, buffer: Buffer) => ({ name, mimeType, buffer });
  // The CSV is written in Latin-1, so its "ö" is no valid UTF-8 and the older encoding has to be
  // used. The torn file has the ending of a document but only two bytes.
  await agent
    .locator("input[type=file]")
    .setInputFiles([
      file("story.docx", "", await documentWith("Once upon a time")),
      file("marks.xlsx", "", workbookWith("Ada", 1.5)),
      file("sizes.csv", "text/csv", Buffer.from("Größe;007\n", "latin1")),
      file("pixel.png", "image/png", Buffer.from(pixel, "base64")),
      file("torn.docx", "", Buffer.from("PK")),
    ]);
  const chips = agent.getByRole("listitem");
  // Files are read asynchronously, so the count is polled. The chips keep the order of choosing,
  // which makes the torn file the last one.
  await expect.poll(() => chips.count()).toBe(5);
  expect(await chips.last().textContent()).toContain("This file can't be read.");
  await chips.last().getByTitle("Remove attachment").click();

  // Set up before sending, so that the answer is ready when the request comes in.
  provider.reply("I see.");
  await textBox.fill("Look at these");
  // Only breaks the line. The plain Enter after it sends, and the break is part of the text
  // expected below.
  await textBox.press("Shift+Enter");
  await textBox.press("Enter");
  await page.getByText("I see.").waitFor();
  // The tab stands between two cells of a row, and 007 keeps its zeros because it is not turned
  // into a number.
  const attachments = [
    "[Attachment 1] story.docx (document):\nOnce upon a time",
    "[Attachment 2] marks.xlsx (spreadsheet):\n# Sheet: Marks\nAda\t1.5",
    "[Attachment 3] sizes.csv (spreadsheet):\n# Sheet: Sheet1\nGröße\t007",
    "[Attachment 4] pixel.png (image):\nA picture, 1 × 1 pixels",
  ];
  expect(provider.requests[0]!.body.messages.at(-1)!.content).toEqual([
    { type: "text", text: `Look at these\n\n\n=== Attachments ===\n${attachments.join("\n\n")}` },
    { type: "image_url", image_url: { url: `data:image/png;base64,${pixel}` } },
  ]);

  await page.getByTitle("story.docx").click();
  const dialog = page.getByRole("dialog");
  expect(await dialog.textContent()).toContain("Once upon a time");
  await page.keyboard.press("Escape");
  await dialog.waitFor({ state: "hidden" });
  expect(errors).toEqual([]);
});
