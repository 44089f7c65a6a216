import { type Look, type OpenedEditor, openEditor } from "./open-editor.ts";

type Position = readonly [x: number, y: number];

export interface OpenedDrawing extends OpenedEditor {
  /** Where a point of the drawing is on the page. */
  place(x: number, y: number): Promise<[x: number, y: number]>;
  /** Moves the mouse to a point of the drawing. */
  move(x: number, y: number): Promise<void>;
  /** Puts shapes in the place of the drawing, each by its corners: "shape 0", "shape 1" and so on. */
  draw(...shapes: Position[][]): Promise<void>;
  /** The corners of the first shape, to the nearest `step`: the pointer moves in whole pixels. */
  corners(step?: number): Promise<number[][]>;
}

/** Opens the costume editor with exactly these add-ons on. */
export async function openDrawing(...given: [addons: Parameters<typeof openEditor>[0], look?: Look]) {
  const opened = await openEditor(...given);
  const { dispatch, editor, page, part } = opened;
  await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 });
  const canvas = part("paint-editor_canvas-container").locator("canvas").first();
  await canvas.waitFor();
  const isShown = () =>
    editor.evaluate(({ hooks }) => (hooks.paint.scope()?.project.activeLayer.children.length ?? 0) > 0);
  while (!(await isShown())) await page.waitForTimeout(20);

  const place = async (x: number, y: number): Promise<[number, number]> => {
    const box = (await canvas.boundingBox())!;
    const at = await editor.evaluate(
      ({ hooks }, point) => {
        const { Point, view } = hooks.paint.scope()!;
        const shown = view.projectToView(new Point(point));
        return [shown.x, shown.y] as const;
      },
      [x, y],
    );
    return [box.x + at[0], box.y + at[1]];
  };
  return {
    ...opened,
    place,
    move: async (x, y) => page.mouse.move(...(await place(x, y)), { steps: 3 }),
    draw: (...shapes) =>
      editor.evaluate(({ hooks }, drawn) => {
        const { Path, project } = hooks.paint.scope()!;
        project.activeLayer.removeChildren();
        const style = { fillColor: "#4c97ff", strokeColor: "#000000", strokeWidth: 4 };
        for (const [i, segments] of drawn.entries()) {
          const closed = segments.length > 2;
          project.activeLayer.addChild(new Path({ segments, closed, name: `shape ${i}`, insert: false, ...style }));
        }
      }, shapes),
    corners: (step = 5) =>
      editor.evaluate(({ hooks }, unit) => {
        const shape = hooks.paint.scope()!.project.getItem({ name: "shape 0" }) as paper.Path;
        return shape.segments.map(({ point }) => [point.x, point.y].map((at) => unit * Math.round(at / unit)));
      }, step),
  } satisfies OpenedDrawing as OpenedDrawing;
}
