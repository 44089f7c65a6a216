/*
 * Checks that the runtime's Blocks, told of changes only through events, holds the same script as
 * the workspace. Each round loads the same start, makes random edits, and takes some of them back
 * and does them again. After each act both sides are written as XML and compared block by block;
 * an undo must also bring back the exact text from before. The loops end once a difference is
 * found, which is reported with the last acts that led to it.
 */
import { expect, test } from "vitest";
import { openKitPage } from "./testing/page.ts";

/** Loaded by the page, since the kit itself must not depend on the runtime. */
const runtimeModule = "/runtime/model/blocks.ts";

test("the runtime's record of a sprite follows random edits, undo and redo", async () => {
  const { page, errors } = await openKitPage("page=script");
  const content = `import { Blocks } from "${runtimeModule}"; window.RuntimeBlocks = Blocks;`;
  await page.addScriptTag({ type: "module", content });
  // A module runs some time after its tag is added, so the class may not be there yet.
  await page.waitForFunction("window.RuntimeBlocks");
  const problems = await page.evaluate(
    ({ rounds, edits }) => {
      const { RuntimeBlocks } = window as any;
      const written = () => kit.Xml.domToText(kit.Xml.workspaceToDom(workspace));
      const start = written();

      /** Every block with its place, fields and mutation, whatever the order of the text. */
      const describe = (text: string): Record<string, string> => {
        const found: Record<string, string> = {};
        const visit = (element: Element, place: string) => {
          const id = element.getAttribute("id") ?? "";
          const own = [element.localName, element.getAttribute("type"), place];
          // Only blocks at the top have a position of their own. It is rounded, so fractions of a
          // pixel do not count.
          if (!place) own.push(...["x", "y"].map((name) => String(Math.round(Number(element.getAttribute(name))))));
          for (const child of element.children) {
            if (/value|statement|next/.test(child.localName)) {
              // The place is the id of the block above and the input, such as "a SUBSTACK", or "a
              // next" for the block below a.
              for (const inner of child.children) visit(inner, `${id} ${child.getAttribute("name") ?? "next"}`);
            } else {
              const marks = [...child.attributes].map(({ name, value }) => `${name}=${value}`);
              own.push(
                [...marks.filter((mark) => !/^(xmlns|variabletype)/.test(mark)), child.textContent].sort().join(),
              );
            }
          }
          found[id] = own.join(" | ");
        };
        // XML needs a single root, so a bare row of blocks gets one.
        const root = kit.Xml.textToDom(text.startsWith("<xml") ? text : `<xml>${text}</xml>`);
        for (const child of root.children) visit(child, "");
        return found;
      };

      const owner = {
        comments: {},
        lookupVariableById: (id: string) => workspace.getVariableMap().getVariableById(id),
      };
      const runtime = { getTargetForStage: () => owner, emitProjectChanged() {}, stopDeletedScripts() {}, emit() {} };
      const found: unknown[] = [];
      for (let round = 1; round <= rounds && !found.length; round++) {
        // The seed depends on the round alone, so a failure comes again in the next run. In round
        // 1 the first state is 626273788, about 0.29 of 2 ** 31, and random(20) gives 5.
        let state = round * 7919;
        const random = (below: number) => {
          state = (state * 1103515245 + 12345) % 2 ** 31;
          return Math.floor((state / 2 ** 31) * below);
        };
        // An empty list gives undefined, which the acts below pass over with "?.".
        const pick = <T>(list: T[]): T | undefined => list[random(list.length)];

        kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.textToDom(start), workspace);
        // Undo must not reach back into the loading of the script.
        workspace.clearUndo();
        const blocks = new RuntimeBlocks(runtime);
        blocks.owner = owner;
        // The record starts empty and learns the loaded script from one event for each top block,
        // whose XML includes the blocks attached to it.
        for (const top of workspace.getTopBlocks()) {
          blocks.blocklyListen({ type: "create", xml: kit.Xml.blockToDomWithXY(top) });
        }
        const listener = workspace.addChangeListener((event) => blocks.blocklyListen(event));
        const history: string[] = [];
        const check = (act: string): string => {
          history.push(act);
          kit.renderNow();
          // Events wait in a queue; the record must have heard them before the two are compared.
          kit.Events.flush();
          const [ours, theirs] = [describe(written()), describe(blocks.toXML())];
          // The ids of both sides are joined, so a block that only one of them has counts as a
          // difference.
          const wrong = Object.keys({ ...ours, ...theirs }).filter((id) => ours[id] !== theirs[id]);
          if (wrong.length)
            found.push({ round, history: history.slice(-4), ours: ours[wrong[0]], theirs: theirs[wrong[0]] });
          return written();
        };

        const connect = (block: ReturnType<typeof workspace.newBlock>) => {
          block.unplug(false);
          const own = block.outputConnection ?? block.previousConnection;
          // A block must not be connected to something that hangs on itself.
          const inside = new Set(block.getDescendants(false));
          const others = workspace.getAllBlocks().filter((other) => !inside.has(other) && !other.isShadow());
          // A block with neither an output nor a previous connection finds no place and just stays
          // unplugged.
          const places = others
            .flatMap((other) => other.getConnections_(true))
            .filter((place) => own && place.isSuperior() && place.getConnectionChecker().canConnect(place, own, false));
          pick(places)?.connect(own);
        };
        const acts = {
          unplug: (block: any) => block.unplug(random(2) === 1),
          // Blocks are deleted only while there are more than 20, so the edits do not run out of
          // blocks.
          dispose: (block: any) => workspace.getAllBlocks().length > 20 && block.dispose(random(2) === 1),
          // Only a block at the top is moved, by -100 to 199 across and 0 to 299 down.
          move: (block: any) => block.getParent() || block.moveBy(random(300) - 100, random(300)),
          type: (block: any) =>
            pick<any>(block.getChildren(false).filter((child: any) => child.isShadow()))
              ?.getField("NUM")
              ?.setValue(String(random(99))),
          connect,
        };

        for (let edit = 0; edit < edits && !found.length; edit++) {
          const before = written();
          const steps = workspace.getUndoStack().length;
          const block = pick(workspace.getAllBlocks().filter((each) => !each.isShadow()))!;
          const [name, act] = pick(Object.entries(acts))!;
          // The group makes all events of one act a single step for undo.
          kit.Events.setGroup(true);
          act(block);
          kit.Events.setGroup(false);
          check(`${name} ${block.id}`);
          // An act that added no step is not undone, since undo would take back an earlier one. Of
          // the others about half are.
          if (workspace.getUndoStack().length === steps || random(2)) continue;
          workspace.undo(false);
          if (check("undo") !== before) found.push({ round, history: history.slice(-4), undo: "differs" });
          // The edit is put back, so the next one builds on it.
          workspace.undo(true);
          check("redo");
        }
        // Otherwise the next round's loading would still reach this round's record.
        workspace.removeChangeListener(listener);
      }
      return found;
    },
    { rounds: 20, edits: 20 },
  );
  expect(problems).toEqual([]);
  expect(errors).toEqual([]);
});
