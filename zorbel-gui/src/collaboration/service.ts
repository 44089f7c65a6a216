import { newId } from "#runtime/util/ids.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { installAssets } from "./assets/index.ts";
import { installCursors } from "./cursors/index.ts";
import { installAgreement } from "./edits/agreement.ts";
import type { PartKind } from "./edits/parts.ts";
import { EditStream } from "./edits/stream.ts";
import {
  type Edit,
  type EditPayloads,
  type Member,
  type MessageType,
  messageRules,
  type Payloads,
} from "./messages.ts";
import { readMessage } from "./room/envelope.ts";
import { LiveRoom } from "./room/live-room.ts";
import { generatePeerId } from "./room/peer-ids.ts";
import type { Collaboration } from "./room/room.ts";
import { installScripts } from "./scripts/index.ts";
import { installStage } from "./stage/index.ts";
import { installTransfer } from "./transfer/index.ts";
import { installValues } from "./values/index.ts";

/** What features offer to scripts of the page as well. */
type Operations = ReturnType<typeof installTransfer> &
  ReturnType<typeof installCursors> &
  ReturnType<typeof installStage>;

/** Gives the operations that it offers, if any. */
type Install = (collaboration: Collaboration) => unknown;

/** A row for each feature that works in a room. */
const features: Install[] = [
  ...[installTransfer, installCursors],
  ...[installAssets, installScripts, installValues, installStage, installAgreement],
];

const editTypes = (Object.keys(messageRules) as MessageType[]).filter((type) => messageRules[type].isEdit);

/** The room of one editor window, with all that its members share. */
export class CollaborationService extends LiveRoom implements Collaboration, Operations {
  vm!: VirtualMachine;
  sendProjectSync!: Operations["sendProjectSync"];
  requestProjectSync!: Operations["requestProjectSync"];
  attachToWorkspace!: Operations["attachToWorkspace"];
  detachFromWorkspace!: Operations["detachFromWorkspace"];
  attemptWorkspaceAttachment!: Operations["attemptWorkspaceAttachment"];
  onEditingTargetChange!: Operations["onEditingTargetChange"];
  onTargetDeleted!: Operations["onTargetDeleted"];
  syncCurrentCostume!: Operations["syncCurrentCostume"];
  readonly parts: PartKind[] = [];
  readonly edits = new EditStream({
    isShared: () => this.isMember && this.project !== "",
    isHost: () => this.isHost,
    send: ({ type, payload }) => this.send(type, payload),
    passOn: (edit) => this.passOn(edit),
    mark: () => ({ eventOrigin: this.id ?? "", project: this.project }),
  });

  get room(): this {
    return this;
  }
  get events(): this {
    return this;
  }

  /** Does nothing the second time: the features stay with the runtime as long as the page. */
  init(vm: VirtualMachine | undefined): void {
    if (!vm || this.vm) return;
    this.vm = vm;
    vm.runtime.on("PROJECT_LOADING", () => {
      this.#isLoading = true;
    });
    vm.runtime.on("PROJECT_LOAD_ENDED", () => {
      this.#isLoading = false;
    });
    for (const type of editTypes) {
      this.handle(type, (payload) => this.edits.receive({ type, payload } as unknown as Edit));
    }
    for (const install of features) Object.assign(this, install(this));
  }

  // ---- what only scripts of the page ask for ----

  #isLoading = false;

  readonly generatePeerId = generatePeerId;

  /** Others can find this window. */
  get isConnected(): boolean {
    return this.id !== null;
  }
  get isConnectedToHost(): boolean {
    return this.isConnectedToHostPeer();
  }
  get users(): ReadonlyMap<string, Member> {
    return this.members;
  }

  /** Without a target, a client sends to the host and the host to every other member. What changes the project goes to all. */
  sendMessage<Type extends MessageType>(
    type: Type,
    payload: Payloads[Type],
    target?: string | { peer: string } | null,
  ): void {
    // The others pass over what they do not know.
    if (!Object.hasOwn(messageRules, type)) return;
    if (messageRules[type].isEdit) this.edits.publish(type as keyof EditPayloads, payload as never);
    else this.send(type, payload, typeof target === "object" ? target?.peer : target);
  }

  /** Takes a message as if it had just come over this connection. */
  handleMessage(value: unknown, { peer }: { peer: string }): void {
    const message = readMessage(value);
    if (!message) return;
    const eventOrigin = this.isHost ? peer : message.sender;
    const mark = { eventId: newId(), eventOrigin, project: this.project, number: this.edits.carriedOutOf(eventOrigin) };
    const payload = messageRules[message.type].isEdit ? { ...mark, ...message.payload } : message.payload;
    this.receive({ ...message, payload }, peer);
  }

  /** What changes right now is no edit of this user: others did it, or it comes with another project. */
  shouldSuppressEvents(): boolean {
    return this.isApplyingRemoteChange || this.isSyncOperation || this.isLoadingProject;
  }
  get isApplyingRemoteChange(): boolean {
    return this.edits.isApplying;
  }
  get isSyncOperation(): boolean {
    return this.getState() === "SYNCING";
  }
  get isLoadingProject(): boolean {
    return this.isConnected && this.#isLoading;
  }

  debugTargetStates() {
    const { editingTarget: edited = null, runtime } = this.vm ?? {};
    return {
      targets: (runtime?.targets ?? []).map((target) => {
        const { id, isOriginal, visible } = target;
        return { id, name: target.getName(), isOriginal, visible };
      }),
      editingTarget: edited && { id: edited.id, name: edited.getName() },
    };
  }
}
