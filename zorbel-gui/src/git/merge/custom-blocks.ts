import type { Blocks } from "#runtime/model/blocks.ts";
import type { Mutation } from "#runtime/model/records.ts";
import { agreeOnNames } from "./agree-on-names.ts";
import type { TargetVersion } from "./project-version.ts";
import { holder, isSame, mapVersions, pairUp, type Versions } from "./versions.ts";

interface Definition {
  id: string;
  prototype: string;
  mutation: Mutation;
  /** What its definition and its calls have in common: the words on it, with marks for its slots. */
  code: string;
}

export function definitionsOf(blocks: Blocks): Definition[] {
  return Object.values(blocks._blocks).flatMap(({ id, opcode, inputs }) => {
    const prototype = opcode === "procedures_definition" ? (inputs.custom_block?.block ?? "") : "";
    const mutation = blocks._blocks[prototype]?.mutation;
    return typeof mutation?.proccode === "string" ? [{ id, prototype, mutation, code: mutation.proccode }] : [];
  });
}

/** A number at its end would be taken for a part of the last slot. */
export function freeCode(code: string, taken: Iterable<string>): string {
  const used = new Set(taken);
  let number = 2;
  while (used.has(`${code} ${number}`)) number++;
  return `${code} ${number}`;
}

const isCall = (opcode: string): boolean => opcode.startsWith("procedures_call");

/** Calls follow when custom blocks, by their old codes, have other words or slots. */
export function changeCalls(blocks: Blocks, changes: ReadonlyMap<string, Mutation>): void {
  for (const { id, opcode, mutation } of Object.values(blocks._blocks)) {
    const now = isCall(opcode) && changes.get(String(mutation?.proccode));
    if (!now || !mutation) continue;
    const { proccode, argumentids, warp } = now;
    blocks.update(id, { mutation: { ...mutation, proccode, argumentids, warp } });
    blocks.dropFormerSlots(id);
  }
}

/** One side may have changed a custom block that the other one has come to use in further places. */
export function agreeOnCustomBlocks(versions: Versions<TargetVersion>): void {
  const lists = mapVersions(versions, ({ blocks }) => definitionsOf(blocks));
  const byId = ({ id }: Definition) => id;
  const codeOf = ({ code }: Definition) => code;
  const definitions = pairUp(lists, [byId, codeOf], [byId]);
  const codes = agreeOnNames(definitions, codeOf, { freeName: freeCode });
  const changes = mapVersions(versions, () => new Map<string, Mutation>());
  for (const each of definitions) {
    const side = each.ours && each.theirs ? (holder(mapVersions(each, ({ mutation }) => mutation)) ?? "ours") : null;
    const latest = (side ? each[side] : (each.ours ?? each.theirs ?? each.base))!;
    const now = { ...latest.mutation, proccode: codes.get(each)! };
    mapVersions(each, ({ code, mutation, prototype }, name) => {
      if (isSame(mutation, now)) return;
      changes[name]!.set(code, now);
      // An older definition keeps its own slots: it is another version of the script.
      if (code === latest.code) {
        versions[name]!.blocks.update(prototype, { mutation: { ...mutation, proccode: now.proccode } });
      }
    });
  }
  mapVersions(versions, ({ blocks }, name) => changeCalls(blocks, changes[name]!));
}

/** Codes of the custom blocks that are called but not defined here. */
export function missingDefinitions(blocks: Blocks): Set<string> {
  const defined = new Set(definitionsOf(blocks).map(({ code }) => code));
  const calls = Object.values(blocks._blocks).filter(({ opcode }) => isCall(opcode));
  return new Set(calls.map(({ mutation }) => String(mutation?.proccode)).filter((code) => !defined.has(code)));
}
