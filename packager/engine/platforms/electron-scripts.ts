/*
 * Composes the scripts with which an Electron application starts: the main script, and the preload
 * script that runs before each page. Both are fixed texts; what differs between projects is
 * written as a `settings` constant at the head of the main script. With Steam, a second part joins
 * the main script and the preload script offers its counterpart to the page, the two talking
 * through messages named "Steamworks." and the operation.
 */
import type { PackagingOptions } from "../options.ts";
import { coloursOf } from "../page/settings.ts";
import { computeWindowSize } from "./desktop.ts";

/**
 * Reads `settings`, which electronScripts declares above it. Links are sorted by openLink: `data:`
 * gets a plain window, the application's own files a project window, web and mail addresses go to
 * the system, and the rest is dropped. New windows are refused to the page and opened here
 * instead. In createWindow the later spread wins, so the size with the button bar replaces the
 * bare stage size. With "unfullscreen-or-exit" a first Escape leaves full screen and a second one
 * closes the window. Backslashes are doubled because this text is itself a template.
 */
const mainText = `
const path = require("path");
const { fileURLToPath, pathToFileURL } = require("url");
const { app, BrowserWindow, dialog, ipcMain, Menu, screen, session, shell } = require("electron");

const projectURL = pathToFileURL(path.join(__dirname, "index.html")).href;
// By its path: pages write some marks of an address ("^") in another way than this script.
const isResource = (url) => {
  try {
    const way = path.relative(__dirname, fileURLToPath(url));
    return !way.startsWith("..") && !path.isAbsolute(way);
  } catch {
    return false;
  }
};

const roles = ["appMenu", "fileMenu", "editMenu", "windowMenu", "help"];
Menu.setApplicationMenu(process.platform === "darwin" ? Menu.buildFromTemplate(roles.map((role) => ({ role }))) : null);

const createWindow = (options) => {
  const size = { width: settings.stageWidth, height: settings.stageHeight };
  const window = new BrowserWindow({
    title: settings.title,
    icon: path.join(__dirname, "icon.png"),
    useContentSize: true,
    webPreferences: {
      sandbox: true,
      contextIsolation: true,
      nodeIntegration: false,
      preload: path.join(__dirname, "electron-preload.js"),
    },
    frame: settings.hasFrame,
    show: true,
    ...size,
    ...options,
  });
  const { workArea } = screen.getDisplayNearestPoint(screen.getCursorScreenPoint());
  const [width, height] = window.getSize();
  window.setPosition(
    Math.round(workArea.x + (workArea.width - width) / 2),
    Math.round(workArea.y + (workArea.height - height) / 2),
  );
  return window;
};

const createProjectWindow = (url) => {
  const options = { show: false, backgroundColor: settings.background, minWidth: 50, minHeight: 50, ...settings.window };
  // A false value would forbid full screen on some systems.
  if (settings.mode === "fullscreen") options.fullscreen = true;
  const window = createWindow(options);
  if (settings.mode === "maximize") window.maximize();
  window.loadURL(url);
  window.show();
};

const openLink = (link) => {
  let url;
  try {
    url = new URL(link);
  } catch {
    return;
  }
  if (url.protocol === "data:") createWindow({}).loadURL(url.href);
  else if (isResource(url.href)) createProjectWindow(url.href);
  else if (["https:", "http:", "mailto:"].includes(url.protocol)) shell.openExternal(url.href);
};

const toggleFullScreen = (window) => window.setFullScreen(!window.isFullScreen());

const onEscape = (window) => {
  const { escapeBehavior } = settings;
  if (window.isFullScreen() && escapeBehavior.startsWith("unfullscreen")) window.setFullScreen(false);
  else if (escapeBehavior === "unfullscreen-or-exit" || escapeBehavior === "exit-only") window.close();
};

app.on("web-contents-created", (_event, contents) => {
  contents.setWindowOpenHandler(({ url }) => {
    setImmediate(() => openLink(url));
    return { action: "deny" };
  });
  contents.on("will-navigate", (event, url) => {
    if (isResource(url)) return;
    event.preventDefault();
    openLink(url);
  });
  contents.on("before-input-event", (event, input) => {
    const window = BrowserWindow.fromWebContents(contents);
    if (!window || input.type !== "keyDown") return;
    // A key that is held down counts once: Escape would leave full screen and then close the window.
    const isFirst = !input.isAutoRepeat;
    if (input.key === "F11" || (input.key === "Enter" && input.alt)) {
      event.preventDefault();
      if (isFirst) toggleFullScreen(window);
    } else if (input.key === "Escape" && isFirst) onEscape(window);
  });
});

const tellOfCrash = (window, kind, { exitCode, reason }) => {
  if (reason === "clean-exit") return;
  const cause =
    process.arch === "ia32"
      ? "Usually this means the project was too big for the 32-bit Electron environment or your computer is out of memory. Ask the creator to use the 64-bit environment instead."
      : "Usually this means your computer is out of memory.";
  const message = { type: "error", title: "Error", message: kind + " crashed: " + reason + " (" + exitCode + ")\\n\\n" + cause };
  if (window) dialog.showMessageBox(window, message);
  else dialog.showMessageBox(message);
};
app.on("render-process-gone", (_event, contents, details) =>
  tellOfCrash(BrowserWindow.fromWebContents(contents), "Renderer process", details),
);
app.on("child-process-gone", (_event, details) => tellOfCrash(null, details.type + " child process", details));

app.on("window-all-closed", () => app.quit());
app.whenReady().then(() => {
  session.defaultSession.webRequest.onBeforeRequest({ urls: ["file://*"] }, ({ url }, answer) =>
    answer({ cancel: !isResource(url) }),
  );
  createProjectWindow(projectURL);
});
`;

/**
 * Follows mainText in the same script and uses its imports. "handle" operations answer `invoke`
 * with a promise, "on" operations answer `sendSync` through `returnValue`. "Steamworks.ok" is
 * registered as the last step, so a failure anywhere before it lands in the outer catch, which
 * answers false instead. Then `onError` decides: "ignore" shows nothing, "error" quits once the
 * message is closed, and another value shows the message and lets the project go on.
 */
const steamMainText = `
try {
  const steamworks = require("./steamworks.js/");
  const client = steamworks.init(Number(settings.steam.appId));
  const answers = {
    achievement: { activate: "handle", clear: "handle", isActivated: "on" },
    apps: { isDlcInstalled: "on" },
    localplayer: { getName: "on", getLevel: "on", getIpCountry: "on", getSteamId: "on" },
    overlay: { activateToWebPage: "handle" },
  };
  for (const [group, operations] of Object.entries(answers)) {
    for (const [operation, kind] of Object.entries(operations)) {
      const call = (...values) => client[group][operation](...values);
      const name = "Steamworks." + group + "." + operation;
      if (kind === "handle") ipcMain.handle(name, (_event, ...values) => call(...values));
      else {
        ipcMain.on(name, (event, ...values) => {
          try {
            event.returnValue = call(...values);
          } catch (error) {
            console.error(error);
            // The page stands still until it has an answer.
            event.returnValue = null;
          }
        });
      }
    }
  }
  steamworks.electronEnableSteamOverlay();
  ipcMain.on("Steamworks.ok", (event) => {
    event.returnValue = true;
  });
} catch (error) {
  console.error(error);
  ipcMain.on("Steamworks.ok", (event) => {
    event.returnValue = false;
  });
  const { onError } = settings.steam;
  app.whenReady().then(async () => {
    if (onError === "ignore") return;
    const message = { type: "error", title: "Error", message: "Error initializing Steamworks: " + error };
    const [window] = BrowserWindow.getAllWindows();
    const shown = window ? dialog.showMessageBox(window, message) : dialog.showMessageBox(message);
    if (onError !== "error") return;
    await shown;
    app.quit();
  });
}
`;

/**
 * Context isolation keeps this script's objects from the page, so the bridge publishes
 * `Steamworks` explicitly. `ask` blocks the page until the main script has answered, while `call`
 * returns a promise. The channel names must match those that steamMainText puts together from
 * group and operation, such as "Steamworks.apps.isDlcInstalled"; an operation therefore also has
 * to use the same kind on both sides.
 */
const steamBridgeText = `"use strict";
const { contextBridge, ipcRenderer } = require("electron");
const ask = (name) => (...values) => ipcRenderer.sendSync("Steamworks." + name, ...values);
const call = (name) => (...values) => ipcRenderer.invoke("Steamworks." + name, ...values);
contextBridge.exposeInMainWorld("Steamworks", {
  ok: ask("ok"),
  achievement: {
    activate: call("achievement.activate"),
    clear: call("achievement.clear"),
    isActivated: ask("achievement.isActivated"),
  },
  apps: { isDlcInstalled: ask("apps.isDlcInstalled") },
  leaderboard: { uploadScore: call("leaderboard.uploadScore") },
  localplayer: {
    getName: ask("localplayer.getName"),
    getLevel: ask("localplayer.getLevel"),
    getIpCountry: ask("localplayer.getIpCountry"),
    getSteamId: ask("localplayer.getSteamId"),
  },
  overlay: { activateToWebPage: call("overlay.activateToWebPage") },
});
`;

/** The script that opens the windows, and the one that runs in each page before its own. */
export function electronScripts(options: PackagingOptions, hasSteam: boolean): { main: string; bridge: string } {
  // Without Steam the bridge is an empty text rather than missing, since the windows name
  // `electron-preload.js` as their preload script in either case and addElectron writes the file
  // regardless.
  const { app, stageHeight, stageWidth, steamworks } = options;
  // Both sizes are needed: `window` includes the button bar and is for project windows, while the
  // stage size serves the plain windows of `data:` links. Spreading a false `hasSteam` adds
  // nothing, so `settings.steam` exists only together with the part that reads it.
  const settings = {
    title: app.windowTitle,
    stageWidth,
    stageHeight,
    window: computeWindowSize(options),
    mode: app.windowMode,
    hasFrame: app.windowControls !== "frameless",
    escapeBehavior: app.escapeBehavior,
    background: coloursOf(options).background,
    ...(hasSteam && { steam: steamworks }),
  };
  // The order matters: "use strict" counts only as the first statement, and `settings` has to be
  // declared before the code that uses it runs. JSON serves directly as a JavaScript literal here.
  return {
    main: `"use strict";\nconst settings = ${JSON.stringify(settings, null, 2)};\n${mainText}${hasSteam ? steamMainText : ""}`,
    bridge: hasSteam ? steamBridgeText : "",
  };
}
