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

  private write(level: Level, component: string, message: string, data: unknown): void {
    if (LEVELS.indexOf(level) > LEVELS.indexOf(this.level)) return;
    const time = new Date().toISOString();
    const entry = `[${time}] [${level}] [PID:${process.pid}] [${component}] ${message}${describe(data)}`;
    if (level === "ERROR" || level === "WARN") console.error(entry);
    else console.log(entry);
    try {
      const folder = path.join(dataFolder, "logs");
      fs.mkdirSync(folder, { recursive: true });
      fs.appendFileSync(path.join(folder, `${FILE_PREFIX}-${time.slice(0, 10)}.log`), `${entry}\n`);
    } catch {
      // The console has it.
    }
  }
}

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
