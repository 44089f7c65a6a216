/*
 * Carries cloud variables between the vm and the places that keep them. `CloudHub` picks one
 * provider for each name, sends changes to it through `updateVariable`, and posts what that
 * provider reports back to the vm. Providers and overrides have to be registered before `open`,
 * because only those known at that moment are started.
 */
import type { CloudProvider } from "../io/cloud.ts";
import { WebSocketCloudProvider } from "../io/cloud-socket.ts";
import type { VirtualMachine } from "../vm.ts";

/** Something that keeps cloud variables. It starts when the project has them. */
export interface PackagedProvider {
  open(report: (name: string, value: unknown) => void, username: string): void;
  set(name: string, value: unknown): void;
}

export class WebSocketProvider implements PackagedProvider {
  private socket: WebSocketCloudProvider | null = null;

  constructor(
    private readonly hosts: string | readonly string[],
    private readonly projectId: string,
  ) {}

  open(onUpdate: (name: string, value: unknown) => void, username: string): void {
    const { hosts, projectId } = this;
    // A second call keeps the first socket, with its first username and callback.
    this.socket ??= new WebSocketCloudProvider({ hosts, projectId, username, onUpdate });
  }

  set(name: string, value: unknown): void {
    // Changes made before `open` are dropped, not queued.
    this.socket?.updateVariable(name, value);
  }
}

/** Keeps values in the browser; other windows with the same project follow. */
export class LocalStorageProvider implements PackagedProvider {
  constructor(private readonly storageKey = "cloudvariables:") {}

  private read(): Record<string, unknown> {
    try {
      // A missing entry, text that does not parse and a value that is no object all end up as an
      // empty record.
      const stored: unknown = JSON.parse(localStorage.getItem(this.storageKey) ?? "{}");
      return stored && typeof stored === "object" ? (stored as Record<string, unknown>) : {};
    } catch {
      return {};
    }
  }

  open(report: (name: string, value: unknown) => void): void {
    const reportAll = () => {
      for (const [name, value] of Object.entries(this.read())) report(name, value);
    };
    reportAll();
    // Browsers send this event only to other windows, so a window does not hear its own writes.
    addEventListener("storage", ({ key }) => key === this.storageKey && reportAll());
  }

  set(name: string, value: unknown): void {
    try {
      // Reads again before writing, so that names stored by another window stay: with `{"a":1}`
      // stored, setting `b` to 2 writes `{"a":1,"b":2}`.
      localStorage.setItem(this.storageKey, JSON.stringify({ ...this.read(), [name]: value }));
    } catch (error) {
      console.warn("The browser does not keep cloud variables", error);
    }
  }
}

/** Hands each cloud variable to the provider that is meant for it. */
export class CloudHub implements CloudProvider {
  private readonly providers: PackagedProvider[] = [];
  private readonly overrides = new Map<string, PackagedProvider | null>();

  constructor(private readonly vm: VirtualMachine) {}

  add(provider: PackagedProvider): void {
    this.providers.push(provider);
  }

  override(name: string, provider: PackagedProvider | null): void {
    this.overrides.set(name, provider);
  }

  /**
   * An override of null means that nobody keeps the variable, while a name without an override
   * goes to the first provider added.
   */
  private providerOf(name: string): PackagedProvider | null {
    const chosen = this.overrides.get(name);
    return chosen === undefined ? (this.providers[0] ?? null) : chosen;
  }

  open(username: string): void {
    // The set opens a provider once, even if it was added and also serves several overrides.
    for (const provider of new Set([...this.providers, ...this.overrides.values()])) {
      if (!provider) continue;
      const report = (name: string, value: unknown) => {
        // A provider may know names that belong to another one; those reports are ignored.
        if (this.providerOf(name) === provider) this.vm.postIOData("cloud", { varUpdate: { name, value } });
      };
      provider.open(report, username);
    }
  }

  updateVariable(name: string, value: unknown): void {
    this.providerOf(name)?.set(name, value);
  }

  // A packaged project makes, renames and deletes no variables.
  createVariable(): void {}
  renameVariable(): void {}
  deleteVariable(): void {}
  requestCloseConnection(): void {}
}
