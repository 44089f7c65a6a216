import type { Renderer } from "#runtime/renderer/index.ts";
import { useEditorState } from "../../lib/store-hooks.ts";
import { frameAround } from "./frame-around.ts";

interface Props {
  className: string;
  /** The displayed size. */
  stageHeight: number;
  stageWidth: number;
}

/** Milliseconds, as in the style. */
const FADE_TIME = 750;

/** Flashes around a sprite that was just selected. */
export function HighlightFrame({ className, stageHeight, stageWidth }: Props) {
  const targetId = useEditorState((state) => state.zorbelGui.targets.highlightedTargetId);
  const time = useEditorState((state) => state.zorbelGui.targets.highlightedTargetTime);
  const vm = useEditorState((state) => state.zorbelGui.vm);
  const renderer = vm.renderer as Renderer | null;
  // A stage that is built anew does not repeat what has faded.
  if (time === null || Date.now() - time > FADE_TIME) return null;
  const drawableId = targetId && renderer ? vm.runtime.getTargetById(targetId)?.drawableID : null;
  if (drawableId === null || drawableId === undefined) return null;
  const style = frameAround(renderer!.getBounds(drawableId), renderer!.getNativeSize(), [stageWidth, stageHeight]);
  // Each highlight is a frame of its own, so that it fades from the start.
  return <div className={className} key={time} style={style} />;
}
