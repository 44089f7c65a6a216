import { type ChildProcess, spawn } from "node:child_process";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import type { Readable, Writable } from "node:stream";
import { DevTools } from "./devtools.ts";
import { browserEnvironment, systemLanguages } from "./languages.ts";

export interface BrowserOptions {
  program: string;
  profileFolder: string;
  serverPort: number;
  headless: boolean;
  graphicsAcceleration: boolean;
  /** Port for a test driver; "0" takes a free one. */
  debugPort?: string;
}

const DISABLED_FEATURES = [
  // Windows of one origin would share a process, and one busy project would stop them all.
  "ProcessPerSiteUpToMainFrameThreshold",
  // A page taken out of this cache would come back with a dead bridge.
  "BackForwardCache",
  // With it the browser compiles our modules anew at every start, although it has kept their code.
  "BackgroundResourceFetch",
  // The address bar's pages start with every window, ours without an address bar too, and take a second of its time.
  "WebUIOmniboxPopup",
  "WebUIOmniboxAimPopup",
  // It would describe the fields of our pages to a server on the web, again and again.
  "AutofillServerCommunication",
  "NetworkTimeServiceQuerying",
  "Translate",
  "MediaRouter",
  "OptimizationHints",
  "DialMediaRouteProvider",
];

const SCRIPT_ENGINE_FLAGS = [
  // Look for garbage when a page has doubled. By itself the browser waits longer: an editor that somebody works in took
  // 500 megabytes instead of 280, to save a tenth of its processor time.
  "--memory-saver-mode",
  "--heap-growing-percent=100",
  // What a script makes and forgets at once still goes the quick way.
  "--min-semi-space-size=32",
  // Let machine code go that was not used for minutes. By itself the browser keeps whatever ran a few times until the
  // page closes: after two hours that were six megabytes more.
  "--flush-baseline-code",
];

function browserArguments(options: BrowserOptions): string[] {
  const isRoot = process.getuid?.() === 0;
  const languages = process.platform === "linux" ? systemLanguages() : [];
  return [
    `--user-data-dir=${options.profileFolder}`,
    `--host-resolver-rules=MAP *.localhost 127.0.0.1:${options.serverPort}`,
    "--no-first-run",
    "--no-default-browser-check",
    // Without it a bar in each window warns of the other flags.
    "--test-type",
    `--disable-features=${DISABLED_FEATURES.join(",")}`,
    // Some systems have it only on demand. Devices of extensions connect by it.
    "--enable-features=WebBluetooth",
    // Keep the compiled code of our scripts from the first start on. By itself the browser waits until the second one
    // has compiled them all again.
    "--blink-settings=v8CacheOptions=3",
    `--js-flags=${SCRIPT_ENGINE_FLAGS.join(",")}`,
    "--disable-background-networking",
    "--disable-component-update",
    "--disable-default-apps",
    "--disable-domain-reliability",
    "--disable-extensions",
    "--disable-sync",
    "--metrics-recording-only",
    "--no-pings",
    "--no-service-autorun",
    "--password-store=basic",
    "--use-mock-keychain",
    // The stage needs WebGL, on machines without a graphics processor too.
    "--enable-unsafe-swiftshader",
    // After a second fault of the graphics driver within minutes, the stage would stay white until the page is loaded anew.
    "--disable-domain-blocking-for-3d-apis",
    // Naming a software driver here instead would draw the whole page through it, at ten times the processor load.
    ...(options.headless || !options.graphicsAcceleration ? ["--disable-gpu"] : []),
    ...(languages.length > 0 ? [`--accept-lang=${languages}`] : []),
    ...(isRoot ? ["--no-sandbox", "--disable-dev-shm-usage"] : []),
    ...(options.headless ? ["--headless=new"] : []),
  ];
}

/** Nothing can be shown. `program` is the browser that does not start, or null when there is none. */
export class BrowserError extends Error {
  constructor(
    readonly program: string | null,
    reason: string,
  ) {
    super(program ? `The browser ${program} does not start: ${reason}` : reason);
  }
}

/** The running browser: its DevTools connection, and further starts that open windows in it. */
export class BrowserProcess {
  private constructor(
    private readonly options: BrowserOptions,
    private readonly child: ChildProcess,
    readonly devTools: DevTools,
  ) {}

  /** Starts the browser. `firstPage` opens at once in a window of its own; without one no window opens. */
  static async start(options: BrowserOptions, firstPage: string | null): Promise<BrowserProcess> {
    fs.mkdirSync(options.profileFolder, { recursive: true });
    removeForeignLock(options.profileFolder);
    const env = browserEnvironment();
    // A browser that is just ending still holds the profile; a new one then hands over to it and ends at once.
    for (let attempt = 1; ; attempt++) {
      const child = spawn(
        options.program,
        [
          ...browserArguments(options),
          "--remote-debugging-pipe",
          ...(options.debugPort !== undefined ? [`--remote-debugging-port=${options.debugPort}`] : []),
          firstPage ? `--app=${firstPage}` : "--no-startup-window",
        ],
        {
          env,
          stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"],
          // Ctrl+C in a terminal is for the application, which then lets the browser end in order.
          detached: process.platform !== "win32",
        },
      );
      const failed = new Promise<never>((_resolve, reject) => child.once("error", reject));
      const devTools = new DevTools(child.stdio[3] as Writable, child.stdio[4] as unknown as Readable);
      try {
        await Promise.race([devTools.browser.send("Browser.getVersion"), failed]);
        return new BrowserProcess(options, child, devTools);
      } catch (error) {
        if (attempt === 20 || (error as NodeJS.ErrnoException).code) {
          throw new BrowserError(options.program, (error as Error).message);
        }
        await new Promise((resolve) => setTimeout(resolve, 250));
      }
    }
  }

  onExit(listener: () => void): void {
    if (this.child.exitCode !== null || this.child.signalCode !== null) listener();
    else this.child.once("exit", listener);
  }

  /** Opens an app window. Only a further start with the same profile gives one without an address bar. */
  openAppWindow(url: string): void {
    const child = spawn(this.options.program, [...browserArguments(this.options), `--app=${url}`], { stdio: "ignore" });
    // While the browser is being updated or has moved, an address bar is better than no window.
    child.once("error", () => {
      this.devTools.browser.send("Target.createTarget", { url, newWindow: true }).catch(() => {});
    });
    child.unref();
  }

  /** Lets the browser write its storage; ends it the hard way when that takes too long. */
  async quit(): Promise<void> {
    const gone = new Promise<void>((resolve) => this.onExit(resolve));
    this.devTools.browser.send("Browser.close").catch(() => {});
    const deadline = setTimeout(() => this.child.kill("SIGKILL"), 10_000);
    await gone;
    clearTimeout(deadline);
  }
}

/**
 * The browser refuses a profile whose lock names another machine, as after a change of host name. The application has
 * a lock of its own, so the profile is free.
 */
function removeForeignLock(profileFolder: string): void {
  const lock = path.join(profileFolder, "SingletonLock");
  try {
    if (!fs.readlinkSync(lock).startsWith(`${os.hostname()}-`)) fs.rmSync(lock);
  } catch {
    // No lock.
  }
}
