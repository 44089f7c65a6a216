/*
 * A React hook that lets the user pick blocks with a rectangle and hands the caller the finished
 * attachment. The place of the code area doubles as the switch: a box means that selecting is on,
 * and null makes the effect remove its listeners. A refused rectangle is reported but leaves
 * selecting on, so the user can draw again.
 */
import { useEffect, useRef, useState } from "react";
import type { ClientBox } from "#block-kit/workspace/blocks-within.ts";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../../../lib/addon-hooks.ts";
import type { ChatAttachment } from "../chat/types.ts";
import { msg } from "../texts.ts";
import { codeWorkspace } from "./code-workspace.ts";
import { dragRectangle } from "./drag-rectangle.ts";

interface Options {
  workspace?: CodeWorkspace | null;
  vm?: VirtualMachine | null;
  onRangeSelected: (attachment: ChatAttachment) => void;
  /** Gets a text for the user. */
  onSelectionError: (reason: string) => void;
}

/** Lets the user draw a rectangle over blocks, which go along with the next message. */
export function useBlockRangeSelection(options: Options) {
  /** Where the code area stands while the user selects. */
  const [area, setArea] = useState<ClientBox | null>(null);
  const isSelecting = area !== null;
  // The effect below lives through many renders; by this ref it reaches the newest callbacks,
  // workspace and virtual machine instead of those it began with.
  const latest = useRef(options);
  useEffect(() => {
    latest.current = options;
  });

  // Depends on whether there is an area, not on the area itself: the observer sets a new box at
  // each change of size, which would otherwise restart the effect and end a drag halfway.
  useEffect(() => {
    if (!isSelecting) return;
    const controller = new AbortController();
    const { signal } = controller;
    const handleKeyDown = ({ key }: KeyboardEvent) => key === "Escape" && setArea(null);
    document.addEventListener("keydown", handleKeyDown, { signal });
    const areaOf = () => codeWorkspace(latest.current.workspace);
    // It may move, and behind another tab it has no size.
    const observer = new ResizeObserver(([entry]) => {
      const box = entry!.target.getBoundingClientRect();
      setArea(box.width ? box : null);
    });
    const svg = areaOf()?.getParentSvg();
    if (svg) observer.observe(svg);
    dragRectangle({
      signal,
      findSvg: () => areaOf()?.getParentSvg() ?? null,
      // Blockly does not hear of these presses, so its open menus and the like must be closed for
      // it.
      onStart: () => AddonHooks.blockly?.hideChaff(),
      onDrawn: async (box) => {
        const { createRangeAttachment } = await import("./block-attachments.ts");
        // Read after the import, since the options may have changed while that was loading.
        const { onRangeSelected, onSelectionError, vm } = latest.current;
        const workspace = areaOf();
        if (!workspace) return onSelectionError(msg("blocks.lost-code-area"));
        const result = vm ? createRangeAttachment(vm, workspace, box) : { reason: msg("blocks.no-sprite") };
        if ("reason" in result) return onSelectionError(result.reason);
        // Reached only on success, so selecting ends before the caller gets the attachment.
        setArea(null);
        onRangeSelected(result.attachment);
      },
    });
    return () => {
      controller.abort();
      observer.disconnect();
    };
  }, [isSelecting]);

  const startSelecting = () => {
    const box = codeWorkspace(options.workspace)?.getParentSvg().getBoundingClientRect();
    // Behind another tab it has no size.
    if (box?.width) setArea(box);
    else options.onSelectionError(msg("blocks.no-code-area"));
  };

  return { area, isSelecting, startSelecting, cancelSelecting: () => setArea(null) };
}
