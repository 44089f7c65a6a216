import type { Steps } from "#runtime/util/steps.ts";
import type { VirtualMachine } from "#runtime/vm.ts";

/**
 * One part of the project that can be compared and put right by itself, for example the scripts of one sprite. Its state
 * is JSON-safe, the same for equal projects whatever the way that led there, and holds nothing that differs between
 * members by design, such as what a running script has just computed.
 */
export interface PartKind {
  /** Keys begin with it: "scripts/<target id>". */
  name: string;
  /** Running scripts change it, so it is compared only while none runs. */
  isLive?: boolean;
  /** What scripts do to it is told when they end, and not at once. */
  isToldLate?: boolean;
  /**
   * What follows the slash, for every part of this kind that the project has now. Kinds are put right in the order in which
   * they were added, so that sprites are there before their scripts.
   */
  list(vm: VirtualMachine): string[];
  read(vm: VirtualMachine, key: string): unknown;
  /** Works out beforehand, step by step, what would keep the page for long when everything is read for the first time. */
  prepare?(vm: VirtualMachine): Steps<void>;
  /**
   * Brings the part to that state and leaves alone what is the same already, so that nobody loses the script or the
   * drawing that they are busy with. Called within `EditStream.quietly`.
   */
  write(vm: VirtualMachine, key: string, state: unknown): void | Promise<void>;
}
