interface Host {
  call(operation: string, ...args: unknown[]): Promise<unknown>;
  onEvent(name: string, listener: (...args: unknown[]) => void): void;
  fixedTitle: string | null;
}

/** What every page of the application leaves to the host instead of the browser. */
export function takeOverPage({ call, onEvent, fixedTitle }: Host): void {
  const openOutside = (address: string) => {
    call("shell.open", address).catch(() => {});
  };
  takeOverNewWindows(openOutside);
  keepPage(openOutside);
  takeOverPermissions((permission) => call("shell.permission", permission));
  afterPage("keydown", dropBrowserKeys, { evenIfStopped: true });
  afterPage("contextmenu", dropBrowserMenu);
  window.addEventListener("pq-dropped", () => void call("shell.dropped").catch(() => {}));
  window.addEventListener("focus", () => void call("shell.focus").catch(() => {}));

  let title = fixedTitle;
  onEvent("shell.title", (text) => {
    title = String(text);
    document.title = title;
  });
  if (fixedTitle !== null) keepTitle(() => title!);
}

/**
 * Calls the listener after all listeners of the page, so that it sees what they left over. An event that the page
 * stops on its way comes only if `evenIfStopped`, at that moment.
 */
function afterPage<Type extends keyof WindowEventMap>(
  type: Type,
  listener: (event: WindowEventMap[Type]) => void,
  { evenIfStopped = false } = {},
): void {
  const last = (event: WindowEventMap[Type]) => {
    if (!event.defaultPrevented) listener(event);
  };
  window.addEventListener(
    type,
    (event) => {
      window.removeEventListener(type, last);
      window.addEventListener(type, last);
      if (!evenIfStopped) return;
      for (const name of ["stopPropagation", "stopImmediatePropagation"] as const) {
        const stop = event[name].bind(event);
        event[name] = () => {
          last(event);
          stop();
        };
      }
    },
    true,
  );
}

const SAME_WINDOW = ["_self", "_top", "_parent"];

function takeOverNewWindows(openOutside: (address: string) => void): void {
  const openHere = window.open.bind(window);
  window.open = (url, target, features) => {
    if (target && SAME_WINDOW.includes(target.toLowerCase())) return openHere(url, target, features);
    if (url) openOutside(new URL(url, document.baseURI).href);
    return null;
  };
  const handleClick = (event: MouseEvent) => {
    const link = event
      .composedPath()
      .find((node) => node instanceof HTMLAnchorElement || node instanceof HTMLAreaElement);
    if (!link?.href || link.hasAttribute("download")) return;
    const wantsNewWindow = event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey;
    const target = (link.target || document.querySelector("base")?.target || "_self").toLowerCase();
    if (!wantsNewWindow && SAME_WINDOW.includes(target)) return;
    event.preventDefault();
    openOutside(link.href);
  };
  afterPage("click", handleClick);
  afterPage("auxclick", (event) => event.button === 1 && handleClick(event));
}

/**
 * Nothing takes the place of the window's own pages. The host refuses other servers, but never hears of addresses that
 * ask none, such as `about:blank`.
 */
function keepPage(openOutside: (address: string) => void): void {
  navigation.addEventListener("navigate", (event) => {
    const { url } = event.destination;
    if (event.downloadRequest !== null || url.startsWith(`${location.origin}/`)) return;
    event.preventDefault();
    openOutside(url);
  });
}

type Ask = (permission: "read-clipboard" | "notifications") => Promise<unknown>;

/** The user is asked first; then the page's call goes on and meets the answer. */
function takeOverPermissions(ask: Ask): void {
  const clipboard = window.Clipboard?.prototype;
  if (clipboard) {
    for (const name of ["read", "readText"] as const) {
      const original = clipboard[name] as (...args: unknown[]) => Promise<never>;
      clipboard[name] = async function (this: Clipboard, ...args: unknown[]) {
        await ask("read-clipboard");
        return original.apply(this, args);
      };
    }
  }
  if (window.Notification) {
    const original = Notification.requestPermission.bind(Notification);
    Notification.requestPermission = async (callback) => {
      await ask("notifications");
      return original(callback);
    };
  }
}

/** Keys of the browser that make no sense in an application: new window, tab, print, save page, open, source and so on. */
const BROWSER_KEYS = new Set("NTPSOUDHJ");

function dropBrowserKeys(event: KeyboardEvent): void {
  // The browser goes by the key's code as well: on keyboards for other scripts the letter is another one.
  const letter = String.fromCharCode(event.keyCode);
  const isCommand = navigator.platform.startsWith("Mac") ? event.metaKey : event.ctrlKey;
  if (event.key === "F5" || (isCommand && letter === "R")) {
    // The host can tell a reload that the page asks for from the closing of the window.
    event.preventDefault();
    location.reload();
  } else if (isCommand && !event.altKey && BROWSER_KEYS.has(letter)) event.preventDefault();
}

/** The browser's menu is for text alone: its other entries reload, print or save the page. */
function dropBrowserMenu(event: MouseEvent): void {
  const [target] = event.composedPath();
  const isField = target instanceof Element && target.closest("input, textarea, [contenteditable]") !== null;
  if (!isField && getSelection()?.isCollapsed !== false) event.preventDefault();
}

function keepTitle(title: () => string): void {
  const restore = () => {
    if (document.title !== title()) document.title = title();
  };
  document.addEventListener("DOMContentLoaded", () => {
    restore();
    new MutationObserver(restore).observe(document.head, { childList: true, subtree: true, characterData: true });
  });
}
