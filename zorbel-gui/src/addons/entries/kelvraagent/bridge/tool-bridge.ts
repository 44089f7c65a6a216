/*
 * Connects to a program that listens on this machine, registers the agent's tools with it and
 * answers its requests. A start waits for the token, then a probe of the port decides between
 * opening a socket and trying again later. Incoming text goes through parsing, the tool call and a
 * size check back to the socket it came from. Settings, status and the last error are shared
 * state, and a callback tells the owner when the latter two are set. A counter of attempts lets
 * work that resumes after a wait notice that it has been overtaken.
 */
import { defineMessages } from "react-intl";
import type { VirtualMachine } from "#runtime/vm.ts";
import { isListening } from "../../../../lib/local-programs.ts";
import { agentSystemPrompt } from "../chat/system-prompt.ts";
import { messageOf } from "../message-of.ts";
import { agentText } from "../texts.ts";
import { AgentTools, executeAgentTool, nameNumber } from "../tools/agent-tools.ts";
import { agentToolSchemas } from "../tools/schemas.ts";
import { type BridgeConfig, keepToken, newToken, readConfig, readToken, writeConfig } from "./bridge-config.ts";

const messages = defineMessages({
  waiting: {
    id: "gui.agent.bridgeWaiting",
    defaultMessage: "Waiting for the other app at 127.0.0.1:{port}. It connects by itself. Press to stop waiting.",
    description: "The program beside the editor that uses the agent's tools is not there yet",
  },
});

export type BridgeStatus = "disabled" | "connecting" | "connected" | "error";

const RETRY_AFTER = 1500;
/**
 * Counted in characters of the JSON text, as string length gives them, not in bytes.
 */
const LONGEST_ANSWER = 2_097_152;
/** All that the other program is told beside the overview of the project is shorter. */
const LONGEST_GREETING = 100_000;

/**
 * What arrives is parsed JSON that nobody has checked, so the fields are unknown and are tested or
 * converted where they are used.
 */
interface Request {
  id?: unknown;
  method?: unknown;
  params?: { name?: unknown; arguments?: unknown };
}

/** Lets a program on this machine use the agent's tools. It listens; we connect to it, and try until it is there. */
export class ToolBridge {
  config: BridgeConfig = readConfig();
  status: BridgeStatus = "disabled";
  lastError = "";
  private socket: WebSocket | null = null;
  private timer: ReturnType<typeof setTimeout> | undefined;
  /**
   * Raised by start, connect and disconnect. Whoever waits keeps the number it got and stops if it
   * has changed.
   */
  private attempt = 0;
  /** Fulfilled when the token is there. The system may ask the user first. */
  private readonly ready = readToken().then((token) => {
    // Spreads the settings as they are at this moment, so a switch pressed during the wait is
    // kept.
    this.config = { ...this.config, token };
  });
  /** Made for the first one who connects. */
  private tools: AgentTools | null = null;

  constructor(
    private readonly vm: VirtualMachine,
    private readonly onChange: () => void = () => {},
  ) {}

  /**
   * Makes a token if the bridge is enabled and has none. This has to follow the wait, or a stored
   * token would be replaced by a new one.
   */
  async start(): Promise<void> {
    const attempt = ++this.attempt;
    await this.ready;
    if (this.config.enabled && !this.config.token) await this.resetToken();
    // It may have been disconnected meanwhile, for good.
    if (attempt === this.attempt) this.apply();
  }

  readonly resetToken = async (): Promise<void> => {
    this.config = { ...this.config, token: newToken() };
    await keepToken(this.config.token);
  };

  /**
   * The switch changes in memory and storage at once, while connecting waits for the token.
   */
  readonly toggle = (): Promise<void> => {
    this.config = { ...this.config, enabled: !this.config.enabled };
    writeConfig(this.config);
    return this.start();
  };

  /**
   * Without a second argument the last error stays; an empty string clears it.
   */
  private tell(status: BridgeStatus, lastError = this.lastError): void {
    this.status = status;
    this.lastError = lastError;
    this.onChange();
  }

  /**
   * Disconnects first, so that an earlier socket or retry timer does not live on beside the new
   * connection.
   */
  private apply(): void {
    this.disconnect();
    if (this.config.enabled) void this.connect();
    else this.tell("disabled", "");
  }

  /**
   * Leaves the status as it is and tells nobody; apply does that afterwards.
   */
  disconnect(): void {
    clearTimeout(this.timer);
    const { socket } = this;
    // Its late events are no longer ours, nor is the answer to a question whether somebody listens.
    this.socket = null;
    this.attempt++;
    socket?.close();
  }

  private async connect(): Promise<void> {
    const { port, token } = this.config;
    const attempt = ++this.attempt;
    this.tell("connecting", "");
    // The browser writes addresses that nobody answers into its console, and this one holds the token.
    const isThere = await isListening(port);
    // The bridge may have been switched off or started anew while the port was probed.
    if (attempt !== this.attempt) return;
    if (!isThere) {
      // The order matters: the first call sets the error text, the second goes back to
      // "connecting", keeps that text and plans the retry.
      this.handleError();
      this.handleClose();
      return;
    }
    const socket = new WebSocket(`ws://127.0.0.1:${port}/agent?token=${encodeURIComponent(token)}`);
    this.socket = socket;
    // A socket that was replaced or dropped must not change the status or start a second retry
    // loop.
    const whileCurrent = (handle: () => void) => () => {
      if (this.socket === socket) handle();
    };
    socket.onopen = whileCurrent(() => {
      this.tell("connected", "");
      this.send(socket, { type: "register", result: this.manifest() });
    });
    socket.onmessage = ({ data }) => void this.receive(socket, String(data));
    socket.onerror = whileCurrent(() => this.handleError());
    socket.onclose = whileCurrent(() => this.handleClose());
  }

  private handleError(): void {
    this.tell("error", agentText(messages.waiting, { port: String(this.config.port) }));
  }

  /**
   * A browser's socket fires close after error too, so the retry is planned here and not in
   * handleError, which would plan it twice.
   */
  private handleClose(): void {
    this.tell("connecting");
    this.timer = setTimeout(() => void this.connect(), RETRY_AFTER);
  }

  /**
   * Sent unasked when the socket opens, and again for getManifest, with the overview taken afresh.
   */
  private manifest(): Record<string, unknown> {
    return {
      protocol: "kelvraagent-bridge",
      manifestVersion: 1,
      agent: { id: "kelvraagent", name: "KelvraAgent", version: "0.1.0", runtime: "zorbel-gui-addon" },
      capabilities: { dynamicTools: true, toolCalling: true, prompts: true, projectContext: true },
      security: {
        transport: "ws://127.0.0.1",
        requiresToken: true,
        apiKeysExposed: false,
        dangerousOperationsMayMutateProject: true,
      },
      prompts: {
        system: agentSystemPrompt,
        publicGuidance:
          "Use the exposed KelvraAgent tools to inspect and edit the currently open Zorbel project in kelvra. Start with getProjectOverview. Never assume API keys or model settings are available through the bridge.",
      },
      tools: agentToolSchemas,
      projectOverview: this.overview(),
    };
  }

  /**
   * Gives null if the project cannot be read or its overview has 1,997,152 characters or more
   * (2,097,152 less 100,000), so that the rest of the manifest still fits into one message.
   */
  private overview(): unknown {
    this.tools ??= new AgentTools(this.vm);
    try {
      const overview = this.tools.getProjectOverview();
      // The tools have to arrive, whatever the project holds.
      return JSON.stringify(overview).length < LONGEST_ANSWER - LONGEST_GREETING ? overview : null;
    } catch {
      return null;
    }
  }

  /**
   * Requests are not queued: a slow tool may be answered after a later one, and the id tells the
   * answers apart. Text that is not JSON has no id to answer to, so its error is shown in the
   * editor and the status stays.
   */
  private async receive(socket: WebSocket, text: string): Promise<void> {
    let request: Request | null;
    try {
      request = JSON.parse(text) as Request | null;
    } catch (error) {
      this.tell(this.status, messageOf(error));
      return;
    }
    // The JSON text "null" parses without an error, hence the question mark.
    const id = request?.id;
    if (!id) return;
    try {
      this.send(socket, { id, result: await this.answer(request!) });
    } catch (error) {
      this.send(socket, { id, error: { message: messageOf(error) } });
    }
  }

  /**
   * What is thrown here goes back to the caller as an error with its id. The tools exist by then,
   * since the manifest sent on opening has made them. Arguments that are no object count as none.
   */
  private async answer({ method, params }: Request): Promise<unknown> {
    if (method === "getManifest") return this.manifest();
    if (method !== "callTool") throw new Error(`Unsupported bridge method: ${method || "unknown"}`);
    const given = params?.arguments;
    const values = given && typeof given === "object" ? (given as Record<string, unknown>) : {};
    return executeAgentTool(this.tools, String(params?.name ?? ""), values);
  }

  private send(socket: WebSocket, message: Record<string, unknown>): void {
    // A tool may finish after the socket has closed; its answer is dropped.
    if (socket.readyState !== WebSocket.OPEN) return;
    const failed = (reason: string) => JSON.stringify({ id: message.id, error: { message: reason } });
    let text: string;
    try {
      // Throws on cycles, for instance. The other side then gets the reason instead of waiting for
      // nothing.
      text = JSON.stringify(message, nameNumber);
    } catch (error) {
      text = failed(messageOf(error));
    }
    const tooLong = `KelvraAgent bridge response exceeded ${LONGEST_ANSWER} characters; retry with a narrower tool call.`;
    // A text of exactly the limit still goes out whole; a longer one is replaced by a short error
    // under the same id.
    socket.send(text.length > LONGEST_ANSWER ? failed(tooLong) : text);
  }
}
