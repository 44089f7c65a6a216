import { expect, test } from "vitest";
import { archiveModule } from "./build.ts";

// `npx vitest run runtime/storage/default-project -u` writes the archive anew after a drawing has changed.
test("the shipped default project is made from the drawings in this folder", async () => {
  await expect(await archiveModule()).toMatchFileSnapshot("archive.ts");
});
