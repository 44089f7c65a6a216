const writer =
  (method: "error" | "log" | "warn", level: string) =>
  (...values: unknown[]): void =>
    console[method]("zorbel-paint", level, ...values);

/** All messages of the paint editor go to the console; none is shown to the user. */
export const paintLog = { error: writer("error", "error"), info: writer("log", "info"), warn: writer("warn", "warn") };

/** Says why a value is refused, and returns what stays in its place. */
export function refuse<Kept>(kept: Kept, ...reason: unknown[]): Kept {
  paintLog.warn(...reason);
  return kept;
}
