import type { PackagedProvider } from "../cloud.ts";
import type { Scaffolding } from "../scaffolding.ts";

type Report = (value: unknown) => void;

/** A cloud variable that reaches the page instead of a server. */
interface SpecialVariable {
  set?(value: string, report: Report): void;
  /** Gives the variable its value from outside. */
  watch?(report: Report, username: string): void;
}

const isWebAddress = (text: string): boolean => /^(https?|mailto):/i.test(text);

const special: Readonly<Record<string, SpecialVariable>> = {
  "☁ redirect": {
    set: (value) => isWebAddress(value) && location.assign(value),
  },
  "☁ open link": {
    set: (value) => isWebAddress(value) && window.open(value, "_blank", "noopener"),
  },
  "☁ set clipboard": {
    set: (value) => void navigator.clipboard?.writeText(value).catch((error) => console.warn(error)),
  },
  "☁ username": {
    watch: (report, username) => report(username),
  },
  "☁ pressed keys": {
    watch(report) {
      const keys = new Set<string>();
      const tell = () => report([...keys].join(","));
      document.addEventListener("keydown", ({ code }) => {
        keys.add(code);
        tell();
      });
      document.addEventListener("keyup", ({ code }) => {
        keys.delete(code);
        tell();
      });
      addEventListener("blur", () => {
        keys.clear();
        tell();
      });
    },
  },
};

/** Runs what the project writes into it. The packager warns of it, and it is off unless somebody asks for it. */
const unsafe: Readonly<Record<string, SpecialVariable>> = {
  "☁ eval": {
    set(value, report) {
      void Promise.resolve()
        .then(() => new Function(`return (${value}\n);`)())
        .then(report, (error) => report(String(error)));
    },
  },
};

class PageVariable implements PackagedProvider {
  private report: Report = () => {};

  constructor(
    private readonly name: string,
    private readonly variable: SpecialVariable,
  ) {}

  open(report: (name: string, value: unknown) => void, username: string): void {
    this.report = (value) => report(this.name, value);
    this.variable.watch?.(this.report, username);
  }

  set(_name: string, value: unknown): void {
    this.variable.set?.(String(value), this.report);
  }
}

export function addSpecialVariables(scaffolding: Scaffolding, isUnsafe: boolean): void {
  for (const [name, variable] of Object.entries({ ...special, ...(isUnsafe ? unsafe : {}) })) {
    scaffolding.addCloudProviderOverride(name, new PageVariable(name, variable));
  }
}
