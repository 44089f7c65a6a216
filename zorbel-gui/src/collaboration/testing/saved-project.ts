/*
 * Gives tests two ways to judge a project. savedProject turns it into a plain object, and
 * differences walks two of these side by side; findDamage needs no second project and reads the
 * blocks and comments of the running one. Both differences and findDamage return lines of text,
 * and an empty list means that nothing was found.
 */
import { crc32 } from "#runtime/serialise/crc32.ts";
import type { VirtualMachine } from "#runtime/vm.ts";

type More = Record<string, any>;

/**
 * All that users find again in the saved project. The values of variables count too: no script has run. Those of cloud
 * variables come from a server.
 */
export function savedProject(vm: VirtualMachine): More {
  const { "project.json": text, ...files } = vm.saveProjectZb3DontZip();
  const { meta: _meta, ...project } = JSON.parse(new TextDecoder().decode(text)) as More;
  for (const { variables } of project.targets) {
    // The third entry marks a cloud variable: ["score", 7, true] becomes ["score", null, true], so
    // its value cannot make two projects differ.
    for (const variable of Object.values<unknown[]>(variables)) if (variable[2]) variable[1] = null;
  }
  // Length and checksum stand for the bytes, which keeps a difference in a file to one line.
  const assets = Object.entries(files).map(([name, data]) => [name, `${data.length} bytes, ${crc32(data)}`]);
  return { ...project, assets: Object.fromEntries(assets) };
}

/** Where two saved projects differ, in words that fit on a screen. */
export function differences(one: unknown, other: unknown, path = ""): string[] {
  const isBranch = (value: unknown): value is More => typeof value === "object" && value !== null;
  if (isBranch(one) && isBranch(other)) {
    // Names from both sides, so that what only one has is found too: {a: 1} and {a: 1, b: 2} give
    // "/b: undefined but 2". The order of keys does not count, and an empty object equals an empty
    // array.
    const names = new Set([...Object.keys(one), ...Object.keys(other)]);
    return [...names].flatMap((name) => differences(one[name], other[name], `${path}/${name}`));
  }
  const show = (value: unknown) => JSON.stringify(value)?.slice(0, 200);
  return Object.is(one, other) ? [] : [`${path}: ${show(one)} but ${show(other)}`];
}

/** What is broken inside one project: references that lead nowhere, blocks in two places, scripts in circles. */
export function findDamage(vm: VirtualMachine): string[] {
  const damage: string[] = [];
  const names = new Set<string>();
  for (const target of vm.runtime.targets) {
    const { blocks, comments } = target;
    const say = (text: string) => damage.push(`${target.getName()}: ${text}`);
    if (names.has(target.getName())) say("second sprite of that name");
    names.add(target.getName());
    if (!target.getCurrentCostume()) say("wears nothing");
    // Begun anew for each target, so the same block id in two sprites is no damage.
    const places = new Map<string, string>();
    const place = (id: string, where: string, parent: string) => {
      const block = blocks.getBlock(id);
      if (!block) say(`${where} of ${parent} is missing: ${id}`);
      else if (block.parent !== parent) say(`${where} of ${parent} names another parent: ${id}`);
      if (places.has(id)) say(`${id} is in two places`);
      places.set(id, parent);
    };
    for (const block of Object.values(blocks._blocks)) {
      if (block.next) place(block.next, "next", block.id);
      for (const { name, block: inner, shadow } of Object.values(block.inputs)) {
        if (inner) place(inner, name, block.id);
        // A shadow that is itself the inner block was placed just above; placing it again would
        // report it in two places.
        if (shadow && shadow !== inner) place(shadow, `shadow of ${name}`, block.id);
      }
      if (block.comment && !comments[block.comment]) say(`comment of ${block.id} is missing`);
      for (const { id } of Object.values(block.fields)) {
        if (id && !target.lookupVariableById(id)) say(`${block.id} uses a variable that is gone`);
      }
      if (block.parent && !blocks.getBlock(block.parent)) say(`parent of ${block.id} is missing`);
      if (block.topLevel !== blocks._scripts.includes(block.id)) say(`${block.id} is listed wrongly`);
      // A block must be either a top block with parent null or a lower one with a parent. An
      // undefined parent on a top block is reported as well.
      if (block.topLevel === (block.parent !== null)) say(`${block.id} is top block and has a parent, or neither`);
      if (blocks.getTopLevelScript(block.id) === null) say(`${block.id} goes in a circle`);
    }
    for (const { id, blockId } of Object.values(comments)) {
      // The way back from comment to block. One without a blockId passes; a missing block gives
      // undefined here and is reported.
      if (blockId && blocks.getBlock(blockId)?.comment !== id) say(`comment ${id} hangs at nothing`);
    }
  }
  return damage;
}
