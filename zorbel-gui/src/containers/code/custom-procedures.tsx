import type { Field, WorkspaceSvg } from "blockly/core";
import { useCallback, useRef, useState } from "react";
import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import { clamp } from "#widgets/geometry.ts";
import { CustomProceduresModal } from "../../components/code/custom-procedures/custom-procedures.tsx";
import { blockEditorLoader } from "../../lib/block-editor/loader.ts";
import { codeHooks } from "../../lib/editor-hooks/code.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";
import { keepTyping } from "./keep-typing.ts";

/** The block in the dialog, with the operations that its definition adds. */
interface Declaration extends BlockSvg {
  onChangeFn(): void;
  getWarp(): boolean;
  setWarp(warp: boolean): void;
  focusLastEditor_(): void;
  indexOfPart_(field: Field): number;
  editPart_(index: number): void;
  addLabelExternal(): void;
  addBooleanExternal(): void;
  addStringNumberExternal(): void;
  mutationToDom(generateIds: boolean): Element;
}

/** How far the end of the block lies outside the view. */
function measureHidden(block: BlockSvg, workspace: WorkspaceSvg): number {
  const { left, width } = workspace.getMetricsManager().getViewMetrics(true);
  const box = block.getBoundingRectangle();
  return workspace.RTL ? left - box.left : box.right - left - width;
}

/**
 * Keeps the block in the middle of the view. Of one that is wider, the end stays in view, where it grows, but for what is
 * to be hidden of it. Gives how much that is.
 */
function centre(block: BlockSvg, workspace: WorkspaceSvg, wanted = 0): number {
  const view = workspace.getMetricsManager().getViewMetrics(true);
  const box = block.getBoundingRectangle();
  const spare = view.width - (box.right - box.left);
  const hidden = clamp(wanted, 0, Math.max(0, -spare));
  const toLeftEnd = view.left - box.left;
  const dx = toLeftEnd + (spare >= 0 ? spare / 2 : workspace.RTL ? -hidden : spare + hidden);
  const dy = view.top + view.height / 2 - (box.top + box.bottom) / 2;
  if (Math.abs(dx) > 0.5 || Math.abs(dy) > 0.5) block.moveBy(dx, dy);
  return hidden;
}

/** Room beside the text that is typed, in screen pixels. */
const MARGIN = 16;

/** How far the block has to go to the right for the text that is typed to be seen. */
function measureWayToText(workspace: WorkspaceSvg): number {
  const text = blockEditorLoader.get().FieldTextInput.edited?.getScaledBBox();
  if (!text) return 0;
  const { left, right } = workspace.getInjectionDiv().getBoundingClientRect();
  const way = Math.max(0, left + MARGIN - text.left) || Math.min(0, right - MARGIN - text.right);
  return way / workspace.scale;
}

const defaultOptions = { zoom: { controls: false, wheel: false, startScale: 0.9 }, scrollbars: true };

/** Makes the workspace of the dialog. */
function makeRoom(element: HTMLElement, media: string, rtl: boolean): WorkspaceSvg {
  const kit = blockEditorLoader.get();
  const workspace = kit.inject(element, { ...defaultOptions, media, rtl, toolbox: null, colours: { ...kit.Colours } });
  // What the menu offers is meant for scripts.
  workspace.showContextMenu = () => {};
  return workspace;
}

/** Shows the block that is being made. */
function showDeclaration(workspace: WorkspaceSvg, mutation: Element | null): Declaration {
  const declaration = workspace.newBlock("procedures_declaration") as unknown as Declaration;
  declaration.setMovable(false);
  declaration.setDeletable(false);
  declaration.contextMenu = false;
  if (mutation) declaration.domToMutation?.(mutation);
  declaration.initSvg();
  declaration.render();
  centre(declaration, workspace);
  return declaration;
}

interface Props {
  options: { media: string };
  /** Gets the new mutation, or nothing when the user gave up. */
  onRequestClose: (mutation?: Element) => void;
}

/** Lets the user make or change a custom block. */
export function CustomProcedures({ options: { media }, onRequestClose }: Props) {
  const { getState } = useEditorStore();
  const mutationRoot = useRef<Declaration>(null);
  const [warp, setWarp] = useState(false);
  const [hasChanged, setHasChanged] = useState(false);

  const showWorkspace = useCallback(
    (element: HTMLDivElement) => {
      const { locales, zorbelGui } = getState();
      const workspace = makeRoom(element, media, locales.isRtl);
      const shown = showDeclaration(workspace, zorbelGui.customProcedures.mutator);
      mutationRoot.current = shown;
      shown.onChangeFn();
      const before = shown.mutationToDom(false).outerHTML;
      /** How much of its end the user scrolled away, to get at what stands before it. */
      let hidden = 0;
      let { scrollX } = workspace;
      workspace.addChangeListener(() => {
        const declaration = mutationRoot.current!;
        declaration.onChangeFn();
        if (declaration.mutationToDom(false).outerHTML !== before) setHasChanged(true);
        if (workspace.scrollX !== scrollX) hidden = measureHidden(declaration, workspace);
        scrollX = workspace.scrollX;
        hidden = centre(declaration, workspace, hidden);
        const way = measureWayToText(workspace);
        if (way !== 0) hidden = centre(declaration, workspace, hidden + (workspace.RTL ? -way : way));
      });
      setWarp(shown.getWarp());
      // The dialog takes the focus first.
      const timer = setTimeout(() => mutationRoot.current!.focusLastEditor_());
      const stopFollowing = codeHooks.redraw.add("custom-procedures", (_, redraw) => {
        const kit = blockEditorLoader.get();
        const declaration = mutationRoot.current!;
        const { edited } = kit.FieldTextInput;
        // Labels that stand beside each other become one, so that parts count from the end.
        const part = edited && declaration.inputList.length - declaration.indexOfPart_(edited);
        const goOnTyping = keepTyping(() => {
          const { current: drawn } = mutationRoot;
          if (drawn && part) drawn.editPart_(drawn.inputList.length - part);
        });
        redraw();
        kit.hideChaff();
        declaration.onChangeFn();
        const mutation = declaration.mutationToDom(false);
        workspace.clear();
        mutationRoot.current = showDeclaration(workspace, mutation);
        goOnTyping();
      });
      return () => {
        clearTimeout(timer);
        stopFollowing();
        mutationRoot.current = null;
        workspace.dispose();
      };
    },
    [getState, media],
  );

  const top = () => mutationRoot.current?.workspace.getParentSvg().getBoundingClientRect().top;
  const openedAt = useRef<number>(undefined);
  const add = (part: "addBooleanExternal" | "addLabelExternal" | "addStringNumberExternal") => {
    mutationRoot.current?.[part]();
    openedAt.current = top();
  };

  return (
    <CustomProceduresModal
      componentRef={showWorkspace}
      hasChanged={hasChanged}
      warp={warp}
      onAddBoolean={() => add("addBooleanExternal")}
      onAddLabel={() => add("addLabelExternal")}
      onAddTextNumber={() => add("addStringNumberExternal")}
      onCancel={() => onRequestClose()}
      onOk={() => onRequestClose(mutationRoot.current?.mutationToDom(true))}
      // A field that is open lies above the page and would stay where it is. Scrolling is told of a frame later:
      // a field that was opened since then is in its place.
      onScroll={() => {
        if (top() !== openedAt.current) blockEditorLoader.get().hideChaff();
      }}
      onToggleWarp={() => {
        mutationRoot.current?.setWarp(!warp);
        setWarp(!warp);
        setHasChanged(true);
      }}
    />
  );
}
