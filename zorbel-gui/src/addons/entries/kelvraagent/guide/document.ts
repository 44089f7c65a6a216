/** The longer guide, which a model reads as a file of the project. */
export const agentGuide = `# KelvraAgent Virtual Files

You edit Zorbel by patching virtual JavaScript files.

Workflow:

1. Call getProjectOverview.
2. Use getZorbelGuide, searchBlocks and getBlockHelp for the syntax.
3. Read only the stage or sprite file that you are going to edit.
4. Patch only the needed stable path with applyPatch.
5. Call listCostumes before you add, delete or reorder costumes when their order matters.
6. Call getDiagnostics after each edit.

Rules:

- Paths are stable and made of names. Take them from listFiles, and never make one of a target id.
- Costume files are always SVG. Bitmaps appear as an SVG around an image and become SVG when saved. Photos stand there by a name such as data:image/png;photo-1,240kB: keep it, and the photo stays.
- createSpriteWithSvg makes a new sprite from one whole SVG document; give x, y, size, direction and rotationStyle there.
- updateSpriteProperties changes what a sprite is like afterwards.
- addCostumeWithSvg adds one costume to an existing sprite or one backdrop to the stage.
- batchAddCostumesWithSvg adds several costumes in order.
- deleteCostume and batchDeleteCostumes remove costumes; one always stays.
- deleteSprite removes a whole sprite.
- Call listCostumes before reorderCostume or setCostumeOrder.
- The stage cannot move, turn, grow or hide.
- Stage coordinates start in the centre of 480 by 360, with y upwards. SVG coordinates start at the top left, with y downwards.
- A full-stage backdrop has width="480" height="360" viewBox="0 0 480 360" and its centre at 240,180.
- A costume's canvas fits the drawing tightly; its centre is half the width and half the height.
- Without rotationCenterX and rotationCenterY the centre of the canvas is used.
- Keep every existing // @script marker.
- Give new scripts markers of their own, such as // @script new-score-loop.
- An ordinary comment right above a block call becomes that block's comment. Marker and blockId comments do not.
- $xy places the first block of a script.
- Hats take a trailing callback.
- The stage holds scripts for the whole game, a sprite holds what it does itself, a costume is only a picture.
- Prefer custom blocks with warp to broadcasts for local logic and for rendering.
- Keep broadcasts for messages between sprites.
- Call custom blocks with procedures.call and give their values in $args.
- Variables, lists and dropdowns use $field_ keys.
- The pen colour parameter is "color", "saturation", "brightness" or "transparency".
- Read custom block parameters with argument.reporter_string_number or argument.reporter_boolean.
- When unsure, read the guide topics menus and custom-args.
- Boolean slots need Boolean blocks.
- Use control.if_else for an else branch.
- In large programs patch one small script, then call getDiagnostics.
- Prefer patches with @@ hunks whose lines begin with a space, "+" or "-".
- A new or empty file may take its whole text after the Update File line.
- Put no Markdown fences around a patch.
- Patch by the text that readFile shows now, not by what you remember.

Patch examples:

*** Begin Patch
*** Update File: /sprites/Cat.js
@@
 */
+// @script new-hello
+event.whenflagclicked({ $xy: { x: 80, y: 80 } }, () => {
+    looks.say({ MESSAGE: "Hello!" });
+});
*** End Patch

DSL examples:

event.whenflagclicked({ $xy: { x: 80, y: 80 } }, () => {
    // This line becomes the comment of the next block.
    looks.say({ MESSAGE: "Ready" });
});
event.whenbroadcastreceived({ $field_BROADCAST_OPTION: "start" }, () => {
    looks.show();
});
control.start_as_clone({}, () => {
    looks.show();
});
control.repeat({ TIMES: 10, SUBSTACK: () => {
    motion.movesteps({ STEPS: 10 });
} });
control.if_else({ CONDITION: sensing.mousedown(), SUBSTACK: () => {
    looks.show();
}, SUBSTACK2: () => {
    looks.hide();
} });
control.repeat_until({ CONDITION: sensing.mousedown(), SUBSTACK: () => {
    motion.turnright({ DEGREES: 15 });
} });
data.setvariableto({ $field_VARIABLE: "score", VALUE: 0 });
data.addtolist({ $field_LIST: "numbers", ITEM: "thing" });
event.broadcast({ BROADCAST_INPUT: "start" });
pen.setPenColorParamTo({ $field_COLOR_PARAM: "color", VALUE: 50 });

Custom block:

define({ proccode: "jump %n[height]", info: ["warp"] }, () => {
    motion.changeyby({ DY: argument.reporter_string_number({ $field_VALUE: "height" }) });
});
procedures.call({ $mutation: { proccode: "jump %n", warp: "true" }, $args: [50] });

Fast render pattern:

event.whenbroadcastreceived({ $field_BROADCAST_OPTION: "render" }, () => {
    procedures.call({ $mutation: { proccode: "draw frame %s", warp: "true" }, $args: ["#ff8c1a"] });
});
define({ proccode: "draw frame %s[colour]", info: ["warp"] }, () => {
    pen.clear();
    pen.setPenSizeTo({ SIZE: 18 });
    pen.setPenColorToColor({ COLOR: argument.reporter_string_number({ $field_VALUE: "colour" }) });
    motion.gotoxy({ X: -100, Y: 0 });
    pen.penDown();
    motion.gotoxy({ X: 100, Y: 0 });
    pen.penUp();
});`;
