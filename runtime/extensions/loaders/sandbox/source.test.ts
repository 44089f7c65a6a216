import { build, type Rollup } from "vite";
import { expect, test } from "vitest";

// `npx vitest run runtime/extensions -u` writes the text anew after a change to the code that it is made of.
test("the sandbox runs the code of this folder", async () => {
  const result = await build({
    configFile: false,
    logLevel: "silent",
    build: {
      write: false,
      target: "es2022",
      lib: { entry: new URL("main.ts", import.meta.url).pathname, formats: ["iife"], name: "extensionSandbox" },
    },
  });
  const [{ output }] = result as unknown as [Rollup.RollupOutput];
  const code = output[0].code.trim();
  const head = [
    "// biome-ignore-all format: kept as it was made",
    "// biome-ignore-all lint: the text of a script",
    "// Made from main.ts by the test beside it.",
  ].join("\n");
  const module = `${head}\nexport const iframeExtensionWorkerSource =\n  ${JSON.stringify(code)};\n`;
  await expect(module).toMatchFileSnapshot("source.ts");
}, 30_000);
