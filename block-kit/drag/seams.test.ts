// @vitest-environment fresh-jsdom
import * as Blockly from "blockly/core";
import { expect, test } from "vitest";

// Overriding an operation that the library no longer calls would fail in silence.
test.each([
  [
    Blockly.Gesture,
    ["updateIsDragging", "updateIsDraggingFromFlyout", "setTargetBlock", "doBlockClick", "doWorkspaceClick"],
  ],
  [Blockly.dragging.BlockDragStrategy, ["shouldHealStack", "disconnectBlock"]],
  [Blockly.FocusManager, ["activelyFocusNode", "takeEphemeralFocus"]],
  [
    Blockly.WorkspaceSvg,
    ["onMouseWheel", "recordDragTargets", "hideChaff", "scrollBoundsIntoView", "refreshToolboxSelection"],
  ],
  [Blockly.VerticalFlyout, ["setMetrics_", "wheel_", "reflowInternal_", "positionAt_"]],
])("the library still has what the kit overrides (%#)", (owner, names) => {
  // Names are given as strings, so members that the library's types keep private can be asked for
  // too. The prototype is what is searched: a method is found there, but a field that a
  // constructor sets on each instance would not be.
  for (const name of names) expect(owner.prototype).toHaveProperty(name);
});
