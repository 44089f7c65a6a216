import { Component, type ErrorInfo, type ReactNode } from "react";
import type { MessageDescriptor } from "react-intl";
import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../../lib/addon-hooks.ts";
import { formatText } from "../../../lib/format-text.ts";
import { guiLog } from "../../../lib/log.ts";
import { RestorePointStore } from "../../../lib/restore-points/store.ts";
import { CrashMessage } from "../crash-message/crash-message.tsx";

const messages = {
  saved: { id: "pq.crash.saved", defaultMessage: "Data has been saved to restore point", description: "After a crash" },
  notSaved: {
    id: "pq.crash.notSaved",
    defaultMessage: "Failed to create restore point: {error}",
    description: "After a crash",
  },
  noProject: {
    id: "pq.crash.noProject",
    defaultMessage: "VM instance or VM runtime not available - restore point could not be created",
    description: "After a crash; the editor has no project at all",
  },
} satisfies Record<string, MessageDescriptor>;

/** For whatever throws nothing at all. */
const UNKNOWN = "Unknown error";

interface Props {
  /** Names the area in the log. */
  action: string;
  children: ReactNode;
  vm?: VirtualMachine;
}

interface State {
  /** The last one: what is taken down after a crash may fail as well. */
  error: unknown;
  /** What went wrong first, once React has told where. */
  crash?: { error: unknown; componentStack: string };
}

/** Shows the crash screen in place of an area that failed to draw, and saves the work in a restore point. */
export class ErrorBoundary extends Component<Props, State | Record<string, never>> {
  override state: State | Record<string, never> = {};

  static getDerivedStateFromError(error: unknown): Partial<State> {
    return { error: error ?? UNKNOWN };
  }

  override componentDidCatch(error: unknown, info: ErrorInfo): void {
    const componentStack = info.componentStack || "Unknown component stack";
    const stack = (error as Error | null)?.stack ?? "Unknown stack";
    guiLog.error(`Unhandled Error with action='${this.props.action}': ${stack}\nComponent stack: ${componentStack}`);
    if (this.state.crash) return;
    this.setState({ crash: { error: error ?? UNKNOWN, componentStack } });
    // Once the crash screen is drawn, since the messages below hold up the page.
    setTimeout(() => saveCrashedProject(this.props.vm ?? AddonHooks.appStateStore?.getState().zorbelGui.vm));
  }

  private describeError(): string {
    const { error, crash } = this.state as State;
    if (!crash) return String(error);
    const lines = crash.componentStack.trim().split("\n").slice(0, 2);
    return `${crash.error}\nComponent stack: ${lines.map((line) => line.trim()).join(" ")} ...`;
  }

  override render(): ReactNode {
    if (!("error" in this.state)) return this.props.children;
    return <CrashMessage errorMessage={this.describeError()} onReload={reloadPage} />;
  }
}

function reloadPage(): void {
  location.replace(location.origin + location.pathname);
}

async function saveCrashedProject(vm?: VirtualMachine): Promise<void> {
  if (!vm?.runtime) {
    console.error("VM instance or VM runtime not available");
    alert(formatText(messages.noProject));
    return;
  }
  // A project that never loaded has left nothing to save.
  if (vm.runtime.targets.length === 0) return;
  // What else asks about unsaved work has gone when the whole editor has.
  const askBeforeLeaving = (event: BeforeUnloadEvent) => {
    if (AddonHooks.appStateStore?.getState().zorbelGui.projectChanged) event.preventDefault();
  };
  window.addEventListener("beforeunload", askBeforeLeaving);
  try {
    const storeTitle = AddonHooks.appStateStore?.getState().zorbelGui.projectTitle;
    const title = storeTitle || vm.runtime.metadata?.name || "Untitled";
    await RestorePointStore.createRestorePoint(vm, title, RestorePointStore.TYPE_MANUAL);
    window.removeEventListener("beforeunload", askBeforeLeaving);
    alert(formatText(messages.saved));
  } catch (error) {
    console.error("Failed to create restore point:", error);
    alert(formatText(messages.notSaved, { error: (error as Error).message }));
  }
}
