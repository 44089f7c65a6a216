import { useEffect, useRef, useState } from "react";
import type { Renderer } from "#runtime/renderer/index.ts";
import type { Point } from "#widgets/geometry.ts";
import { useKeys } from "../../lib/keys.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { deactivateColorPicker } from "../../reducers/color-picker.ts";
import type { ColorInfo } from "./loupe/loupe.tsx";

/** Pixels around the picked one that the loupe gets to show. */
const RADIUS = 20;

const hex = (component: number) => component.toString(16).padStart(2, "0");

/** What shows under the pointer while a colour is picked, anew in every frame, since the project goes on running. */
export function useColorPicking(renderer: Renderer) {
  const { dispatch } = useEditorStore();
  const isActive = useEditorState((state) => state.zorbelGui.colorPicker.active);
  const [colorInfo, setColorInfo] = useState<ColorInfo | null>(null);
  const point = useRef<Point | null>(null);

  useEffect(() => {
    if (!isActive) return;
    const getColorInfo = ({ x, y }: Point): ColorInfo => ({ x, y, ...renderer.extractColor(x, y, RADIUS) });
    let frame = 0;
    const sample = () => {
      frame = requestAnimationFrame(sample);
      setColorInfo(point.current && getColorInfo(point.current));
    };
    sample();
    return () => {
      cancelAnimationFrame(frame);
      point.current = null;
      setColorInfo(null);
    };
  }, [isActive, renderer]);

  // One step back is enough: what the colour is for stays open.
  useKeys({ stopColorPicking: isActive && (() => dispatch(deactivateColorPicker())) });

  return {
    colorInfo,
    setPoint(shown: Point | null): void {
      point.current = shown;
    },
    /** "#" and six lower-case digits. */
    colorAt({ x, y }: Point): string {
      const { r, g, b } = renderer.extractColor(x, y, 0).color;
      return `#${hex(r)}${hex(g)}${hex(b)}`;
    },
  };
}
