import * as Blockly from "blockly/core";
import { isMouth } from "./kept.ts";

/** The block whose landing place is being shown. */
let shown: Blockly.Block | null = null;

/** Shows a grey marker where the dragged block would land. */
class Previewer extends Blockly.InsertionMarkerPreviewer {
  protected override serializeBlockToInsertionMarker(block: Blockly.BlockSvg) {
    shown = block;
    return super.serializeBlockToInsertionMarker(block);
  }
}

const emptyMouth = (block: Blockly.Block): boolean => {
  const mouth = block.inputList.find(isMouth);
  return !!mouth && !mouth.connection?.isConnected();
};

/**
 * Blocks that a new one pushes away go into its mouth when that is empty, since whoever drops a loop on a
 * script wants to wrap what follows; else they go behind it.
 */
export function installWrapping(): void {
  const { registry, Connection, ConnectionType } = Blockly;
  registry.register(registry.Type.CONNECTION_PREVIEWER, registry.DEFAULT, Previewer, true);
  const { getConnectionForOrphanedConnection: behind } = Connection;
  Connection.getConnectionForOrphanedConnection = (start, orphan) => {
    // The marker itself is always empty.
    const dropped = start.isInsertionMarker() && shown ? shown : start;
    const wraps = orphan.type === ConnectionType.PREVIOUS_STATEMENT && emptyMouth(dropped) && emptyMouth(start);
    return wraps ? (start.inputList.find(isMouth)?.connection ?? null) : behind(start, orphan);
  };
}
