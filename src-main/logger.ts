import fs from "node:fs";
import path from "node:path";
import { FILE_PREFIX } from "#distribution/product.ts";
import { dataFolder } from "./paths.ts";

const LEVELS = ["ERROR", "WARN", "INFO", "DEBUG"] as const;
export type Level = (typeof LEVELS)[number];

/** Writes to the console and to one file a day. A log that cannot be written never stops the program. */
class Logger {
  level: Level = "INFO";

  error(component: string, message: string, data?: unknown): void {
    this.write("ERROR", component, message, data);
  }
  warn(component: string, message: string, data?: unknown): void {
    this.write("WARN", component, message, data);
  }
  info(component: string, message: string, data?: unknown): void {
    this.write("INFO", component, message, data);
  }
  debug(component: string, message: string, data?: unknown): void {
    this.write("DEBUG", component, message, data);
  }

  /** The application cannot go on. The console gets one sentence for people, the file what developers need. */
  fatal(message: string, error: unknown): void {
    console.error(message);
    this.keep(new Date().toISOString(), `[FATAL] [PID:${process.pid}] ${message}${describe(error)}`);
  }

  private write(level: Level, component: string, message: string, data: unknown): void {
    if (LEVELS.indexOf(level) > LEVELS.indexOf(this.level)) return;
    const time = new Date().toISOString();
    const entry = `[${level}] [PID:${process.pid}] [${component}] ${message}${describe(data)}`;
    if (level === "ERROR" || level === "WARN") console.error(`[${time}] ${entry}`);
    else console.log(`[${time}] ${entry}`);
    this.keep(time, entry);
  }

  private keep(time: string, entry: string): void {
    try {
      const folder = path.join(dataFolder, "logs");
      fs.mkdirSync(folder, { recursive: true });
      fs.appendFileSync(path.join(folder, `${FILE_PREFIX}-${time.slice(0, 10)}.log`), `[${time}] ${entry}\n`);
    } catch {
      // The console has it.
    }
  }
}

// The terminal or program that started the application may be gone, which is no reason to end with unsaved work.
for (const stream of [process.stdout, process.stderr]) stream.on("error", () => {});

function describe(data: unknown): string {
  if (data === undefined) return "";
  const plain = data instanceof Error ? { name: data.name, message: data.message, stack: data.stack } : data;
  try {
    return `\n${JSON.stringify(plain, null, 2)}`;
  } catch {
    return `\n${String(data)}`;
  }
}

export const logger = new Logger();
