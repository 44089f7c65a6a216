/*
 * Checks how settings are read and written, against a real file in a temporary folder. The folder
 * is put into the environment before the imports run, and the settings module is loaded only
 * inside the tests, because it reads its file once on loading. The second test begins with the
 * file that the first one wrote.
 */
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
  // The list and the text "false" give way to the defaults, null to 0; "2.0.0" is a text as
  // expected and stays.
  expect(read).toEqual([expect.stringMatching(/^[a-z]/), true, "2.0.0", 0]);
  expect(settings.get("lastFolder")).toMatch(/Documents$/);
});

test("what the disk did not take is written when it is chosen again", async () => {
  const { settings } = await import("./settings.ts");
  const file = `${folder}/pq_config.json`;
  fs.rmSync(file);
  // Nothing can be moved over a folder.
  fs.mkdirSync(`${file}/in the way`, { recursive: true });
  await expect(settings.set("updateChecker", "never")).rejects.toThrow();
  fs.rmSync(file, { recursive: true });
  await settings.set("updateChecker", "never");
  expect(JSON.parse(fs.readFileSync(file, "utf8")).v2.updateChecker).toBe("never");
});
