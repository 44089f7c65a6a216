import fs from "node:fs";
import { expect, test, vi } from "vitest";

const folder = vi.hoisted(() => (process.env.PQ_DATA_FOLDER = `${process.env.TMPDIR}/settings`));

test("what has another type than the setting counts as not set", async () => {
  const v2 = {
    locale: ["de"],
    lastFolder: 7,
    graphicsAcceleration: "false",
    ignoredUpdate: "2.0.0",
    dataVersion: null,
  };
  fs.mkdirSync(folder, { recursive: true });
  fs.writeFileSync(`${folder}/pq_config.json`, JSON.stringify({ v2 }));
  const { settings } = await import("./settings.ts");
  const read = (["locale", "graphicsAcceleration", "ignoredUpdate", "dataVersion"] as const).map((name) =>
    settings.get(name),
  );
  expect(read).toEqual([expect.stringMatching(/^[a-z]/), true, "2.0.0", 0]);
  expect(settings.get("lastFolder")).toMatch(/Documents$/);
});
