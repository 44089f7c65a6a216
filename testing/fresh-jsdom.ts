import { builtinEnvironments, type Environment } from "vitest/runtime";

const { jsdom } = builtinEnvironments;

declare global {
  /** Puts a new page in place of the one that the last test file had. */
  var renewPage: (() => Promise<void>) | undefined;
}

/** The environment of tests that need a document: jsdom is loaded once for many files, which get a page each. */
export default {
  ...jsdom,
  name: "fresh-jsdom",
  async setup(global, options) {
    let page = await jsdom.setup(global, options);
    global.renewPage = async () => {
      await page.teardown(global);
      page = await jsdom.setup(global, options);
    };
    return { teardown: () => page.teardown(global) };
  },
} satisfies Environment;
