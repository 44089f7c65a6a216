import { type Look, type OpenedEditor, openEditor } from "./open-editor.ts";

export interface OpenedScripts extends OpenedEditor {
  /** A point of a block where a hand can take it. */
  grip(id: string): Promise<{ x: number; y: number }>;
  /** Drags a block by so many pixels, with these keys held at the press. */
  drag(id: string, dx: number, dy: number, ...keys: string[]): Promise<void>;
  /** Opens the menu of a block and gives the texts of its entries. */
  openMenu(id: string): Promise<string[]>;
  /** Chooses an entry of the open menu. */
  choose(text: string): Promise<void>;
  /** The scripts of the edited sprite in the project, each with the names of its blocks: "show hide". */
  scripts(): Promise<string[]>;
  /** All blocks of the edited sprite in the project, as XML. */
  written(): Promise<string>;
  undo(): Promise<void>;
  redo(): Promise<void>;
}

/** Opens the editor with these blocks alone in its code area, for tests of what is done to scripts. */
export async function openScripts(
  xml: string,
  addons: Parameters<typeof openEditor>[0],
  look?: Look,
): Promise<OpenedScripts> {
  const opened = await openEditor(addons, look);
  const { addBlocks, editor, page } = opened;
  await editor.evaluate(({ hooks: { blockly, blocklyWorkspace: workspace } }) => {
    workspace!.clear();
    blockly!.Events.flush();
    workspace!.clearUndo();
  });
  await addBlocks(xml);
  await editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.clearUndo());

  const isMirrored = await editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.RTL);
  const grip = async (id: string) => {
    const { x, y, width, height } = (await page.locator(`[data-id="${id}"] > .blocklyPath`).first().boundingBox())!;
    return { x: isMirrored ? x + width - 6 : x + 6, y: y + height / 2 };
  };
  const step = (isRedo: boolean) =>
    editor.evaluate(({ hooks: { blockly, blocklyWorkspace } }, redo) => {
      blockly!.Events.flush();
      blocklyWorkspace!.undo(redo);
    }, isRedo);
  return {
    ...opened,
    grip,
    async drag(id, dx, dy, ...keys) {
      const { x, y } = await grip(id);
      await page.mouse.move(x, y);
      for (const key of keys) await page.keyboard.down(key);
      await page.mouse.down();
      await page.mouse.move(x + dx, y + dy, { steps: 4 });
      for (const key of keys) await page.keyboard.up(key);
      await page.mouse.up();
    },
    async openMenu(id) {
      const { x, y } = await grip(id);
      await page.mouse.click(x, y, { button: "right" });
      return page.locator(".blocklyContextMenu .goog-menuitem").allInnerTexts();
    },
    choose: (text) => page.locator(".blocklyContextMenu").getByText(text, { exact: true }).click(),
    scripts: () =>
      editor.evaluate(({ hooks, vm }) => {
        hooks.blockly!.Events.flush();
        const { blocks } = vm.editingTarget!;
        return blocks.getScripts().map((script) => {
          const names: string[] = [];
          for (let id: string | null = script; id; id = blocks.getNextBlock(id)) {
            names.push(blocks.getBlock(id)!.opcode.replace(/^[a-z]+_/, ""));
          }
          return names.join(" ");
        });
      }),
    written: () =>
      editor.evaluate(({ hooks, vm }) => {
        hooks.blockly!.Events.flush();
        const { blocks, comments } = vm.editingTarget!;
        return blocks.toXML(comments);
      }),
    undo: () => step(false),
    redo: () => step(true),
  };
}
