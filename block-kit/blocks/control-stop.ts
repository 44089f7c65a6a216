/*
 * Adds or removes the bottom connection of a stop block as its option changes, and stores that
 * state as a mutation. The field validator and the reading of a stored mutation both end in
 * followOption_, which takes the existing connection itself as the state.
 */
import { kit } from "../kit.ts";
import { element } from "../xml-element.ts";
import type { BlockSvg } from "./block-svg.ts";
import { catalogJson } from "./definitions.ts";

const hasNext = (option: string) => option.startsWith("other scripts");

/** "stop": whether something can follow depends on what is stopped. */
export const controlStop = {
  init(this: BlockSvg) {
    this.jsonInit(catalogJson(this, "control_stop"));
    this.getField("STOP_OPTION")?.setValidator((option: string) => {
      this.followOption_(hasNext(option));
      return option;
    });
  },

  followOption_(this: BlockSvg, next: boolean) {
    if (next === !!this.nextConnection) return;
    const before = kit.Xml.domToText(this.mutationToDom!());
    // setNextStatement(false) throws on a connection that is still in use, so the commands below
    // come off first.
    if (!next && this.nextConnection.isConnected()) this.nextConnection.disconnect();
    this.setNextStatement(next);
    const after = kit.Xml.domToText(this.mutationToDom!());
    kit.Events.fire(new kit.Events.BlockChange(this, "mutation", null, before, after));
  },

  mutationToDom(this: BlockSvg): Element {
    return element("mutation", { hasnext: !!this.nextConnection });
  },

  domToMutation(this: BlockSvg, mutation: Element) {
    this.followOption_(mutation.getAttribute("hasnext") === "true");
  },
};
