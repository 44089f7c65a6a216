import type { BrowserWindow } from "./window.ts";

type Wish = { kind: "close" } | { kind: "reload" } | { kind: "go"; url: string };

/**
 * The page may object to being closed, reloaded or left. The browser's own question is answered with "stay" at once;
 * the window's `onLeave` decides, and then the same thing is asked again.
 */
export function watchLeaving(window: BrowserWindow) {
  const { session, targetId } = window.page;
  let navigation: Wish | null = null;
  let isLetGo = false;
  let question: Promise<boolean> | null = null;
  let objected: (() => void) | null = null;

  const repeat = async (wish: Wish) => {
    if (wish.kind === "close") return window.close();
    isLetGo = true;
    if (wish.kind === "reload") await session.send("Page.reload");
    else await session.send("Runtime.evaluate", { expression: `location.href = ${JSON.stringify(wish.url)}` });
  };

  const ask = async (wish: Wish) => {
    const mayLeave = await window.onLeave();
    if (mayLeave) await repeat(wish);
    return mayLeave;
  };

  const expectObjection = (wish: Wish) => {
    navigation = wish;
    // Addresses that other programs open come to no end that the browser would report.
    setTimeout(() => navigation === wish && (navigation = null), 5000);
  };
  // The page wants to go elsewhere.
  session.on("Page.frameRequestedNavigation", ({ frameId, reason, url, disposition }) => {
    if (frameId !== targetId || disposition !== "currentTab") return;
    expectObjection(reason === "reload" ? { kind: "reload" } : { kind: "go", url });
  });
  // The browser itself does, as with its own keys and menus.
  session.on("Page.frameStartedNavigating", ({ frameId, navigationType, url }) => {
    if (frameId !== targetId || navigationType === "sameDocument" || navigationType === "historySameDocument") return;
    expectObjection(navigationType.startsWith("reload") ? { kind: "reload" } : { kind: "go", url });
  });
  // Whatever the page objects to after one of these is something else.
  session.on("Page.frameNavigated", ({ frame }) => {
    if (frame.id !== targetId) return;
    navigation = null;
    isLetGo = false;
  });
  session.on("Page.frameStoppedLoading", ({ frameId }) => {
    if (frameId === targetId) navigation = null;
  });
  session.on("Page.javascriptDialogOpening", ({ type }) => {
    if (type === "beforeunload") {
      session.send("Page.handleJavaScriptDialog", { accept: isLetGo }).catch(() => {});
      if (isLetGo) return;
      const wish = navigation ?? { kind: "close" };
      navigation = null;
      question ??= ask(wish).finally(() => (question = null));
      objected?.();
    } else if (window.isHeadless && process.env.PQ_DEBUG_PORT === undefined) {
      // Nobody can see the box, and no test driver is there to answer it.
      session.send("Page.handleJavaScriptDialog", { accept: true }).catch(() => {});
    }
  });

  return {
    /** False when the user stays. */
    async requestClose(): Promise<boolean> {
      if (window.isClosed) return true;
      const closed = new Promise<true>((resolve) => window.once("closed", () => resolve(true)));
      const refused = new Promise<void>((resolve) => (objected = resolve)).then(() => question ?? false);
      session.send("Page.close").catch(() => {});
      const isGone = await Promise.race([closed, refused]);
      objected = null;
      return isGone;
    },
    async reload(): Promise<void> {
      navigation = { kind: "reload" };
      await session.send("Page.reload");
    },
  };
}
