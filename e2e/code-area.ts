import { drag } from "./editor.ts";
import { page } from "./shared.ts";

// What tests do in the code area, and what they find there.

type Point = [x: number, y: number];

/** Where a block can be held: on its body, left of its first text. */
export const grip = (type: string, place: "palette" | "scripts") =>
  page.evaluate(
    async ([wanted, where]) => {
      const main = AddonHooks.blocklyWorkspace;
      // Smooth scrolling and drawing come to rest first.
      while (main.getFlyout().scrollTarget !== null) await new Promise(requestAnimationFrame);
      const workspace = where === "palette" ? main.getFlyout().getWorkspace() : main;
      const block = workspace.getAllBlocks(true).find((found: any) => found.type === wanted);
      const { left, top, height } = block.getSvgRoot().querySelector("path").getBoundingClientRect();
      return [left + 4, top + Math.min(height / 2, 20)] as [number, number];
    },
    [type, place],
  );

/** Where to let go of a block that is to follow this one, or with `inside` to stand in its mouth. */
export const below = (type: string, inside = false) =>
  page.evaluate(
    async ([wanted, inMouth]) => {
      // A block that was just dropped goes to its place in the next frame.
      for (let i = 0; i < 2; i++) await new Promise(requestAnimationFrame);
      const block = AddonHooks.blocklyWorkspace.getAllBlocks(false).find((found: any) => found.type === wanted);
      const { left, top, bottom } = block.getSvgRoot().querySelector("path").getBoundingClientRect();
      return (inMouth ? [left + 16, top + 36] : [left + 6, bottom + 12]) as [number, number];
    },
    [type, inside] as const,
  );

export const category = (id: string) => page.locator(`[data-category-id="${id}"]`);

/** Drags a block out of the palette. */
export async function take(categoryId: string, type: string, to: Point) {
  await category(categoryId).click();
  await drag(page, await grip(type, "palette"), to);
}

/** Opcodes of the scripts as the runtime has them, top to bottom. */
export const scripts = (name: string) =>
  page.evaluate((wanted) => {
    const { blocks } = vm.runtime.targets.find((target) => target.getName() === wanted)!;
    vm.runtime.flushWorkspace();
    return blocks._scripts.map((script: string) => {
      const opcodes = [];
      for (let id: string | null = script; id; id = blocks.getNextBlock(id)) opcodes.push(blocks.getBlock(id)!.opcode);
      return opcodes.join(" ");
    });
  }, name);

export const select = (name: string) =>
  page.evaluate((wanted) => {
    vm.setEditingTarget(vm.runtime.targets.find((target) => target.getName() === wanted)!.id);
  }, name);

export const shownTypes = () =>
  page.evaluate(() => AddonHooks.blocklyWorkspace.getTopBlocks(true).map(({ type }: any) => type));
