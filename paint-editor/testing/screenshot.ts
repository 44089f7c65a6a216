import { takeScreenshot } from "./paint-page.ts";

const [file = "paint-editor.png", options] = process.argv.slice(2);
await takeScreenshot(file, options);
