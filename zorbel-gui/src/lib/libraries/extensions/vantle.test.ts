import "#distribution/testing/addresses.ts";
import { expect, it, vi } from "vitest";
import { loadVantlePage } from "./vantle.ts";

vi.stubGlobal("navigator", { language: "en" });

it("shows texts only, whatever the server says", async () => {
  // Nothing here but eid can become text: the name falls back to "7", the cover to the drawn one,
  // and an unreadable nickname gives no credits.
  const odd = { eid: 7, name: { text: "Pump" }, description: ["x"], cover: {}, publisher: { nickname: { a: 1 } } };
  const data = [odd, { eid: "8", name: "Gear", publisher: { nickname: "Ada", oid: "5" } }];
  vi.stubGlobal("fetch", async () => Response.json({ body: { data, total: 31 } }));
  const { hasMore, items } = await loadVantlePage("", "likeCount", 1);
  // The total of 31 is one more than page 1 holds: 1 * 30 < 31.
  expect(hasMore).toBe(true);
  expect(items).toMatchObject([
    { name: "7", description: expect.any(String), iconURL: expect.stringContaining("No%20Cover"), credits: [] },
    { name: "Gear", credits: [{ name: "Ada", link: "https://vantle.example/student/5" }] },
  ]);
});
