import * as Blockly from "blockly/core";
import { kit } from "./kit.ts";

/**
 * Where something on the surface is stored, and back. Projects are the same in every language: what stands
 * at the right in a right-to-left workspace is stored as if it stood at the left.
 */
export function storedPlace(
  workspace: Blockly.Workspace,
  { x, y }: { x: number; y: number },
): Blockly.utils.Coordinate {
  return new Blockly.utils.Coordinate(workspace.RTL && x ? -x : x, y);
}

/** An event with the fields that listeners, files and other windows know. */
export abstract class KitEvent extends Blockly.Events.Abstract {
  /** Names of the fields beside the block's id. */
  static readonly fields: readonly string[] = [];
  override isBlank = false;
  declare blockId?: string;

  constructor(block?: Blockly.Block) {
    super();
    if (!block) return;
    this.blockId = block.id;
    this.workspaceId = block.workspace.id;
  }

  override toJson(): Blockly.Events.AbstractEventJson {
    const json: Record<string, unknown> = { type: this.type, group: this.group, recordUndo: this.recordUndo };
    for (const name of ["blockId", ...(this.constructor as typeof KitEvent).fields]) {
      const value = (this as unknown as Record<string, unknown>)[name];
      if (value instanceof Element) json[name] = kit.Xml.domToText(value);
      else if (value !== undefined) json[name] = value;
    }
    return json as unknown as Blockly.Events.AbstractEventJson;
  }

  static override fromJson(json: object, workspace: Blockly.Workspace): KitEvent {
    const { type: _type, ...rest } = json as Record<string, unknown>;
    // biome-ignore lint/complexity/noThisInStatic: each event class makes its own events
    const EventClass = this as unknown as new () => KitEvent;
    const event = new EventClass();
    for (const name of ["xml", "oldXml"]) {
      if (typeof rest[name] === "string") rest[name] = kit.Xml.textToDom(rest[name]);
    }
    return Object.assign(event, rest, { workspaceId: workspace.id });
  }
}
