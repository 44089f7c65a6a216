type Write = (...values: unknown[]) => void;

export interface Logger {
  /** A child logger: both names joined by a blank. */
  (name: string): Logger;
  debug: Write;
  log: Write;
  info: Write;
  warn: Write;
  warning: Write;
  error: Write;
}

/** Makes a console logger whose lines begin with its name and the level. */
export function createLogger(name = ""): Logger {
  const prefix = name === "" ? [] : [name];
  const writer =
    (method: "debug" | "log" | "warn" | "error", level: string): Write =>
    (...values) =>
      console[method](...prefix, level, ...values);
  const debug = writer("debug", "debug");
  const warn = writer("warn", "warn");
  const child = (childName: string) => createLogger(name === "" ? childName : `${name} ${childName}`);
  return Object.assign(child, {
    debug,
    log: debug,
    info: writer("log", "info"),
    warn,
    warning: warn,
    error: writer("error", "error"),
  });
}

/** Kept for callers that switch logging on and off elsewhere; the console does that here. */
createLogger.enable = (): void => {};
createLogger.disable = (): void => {};

export const vmLog = createLogger("vm");
export const audioEngineLog = createLogger("zorbel-audioengine");
export const renderLog = createLogger("zorbel-render");
