/*
 * Connects the paint editor to the selected costume through a `CostumeSession`, which holds what
 * is shown and the undo state outside of React. The session asks for a new render through
 * `redraw`, and after each render it is told the current index, importing state and stage size.
 * Nothing is drawn until it has something to show.
 */
import { useLayoutEffect, useMemo, useReducer } from "react";
import PaintEditor from "#paint-editor/index.ts";
import { cutLongLines, inlineSvgFonts, loadDrawingLetters } from "#runtime/svg/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { ErrorBoundaryHOC } from "../../components/gui/error-boundary/error-boundary-hoc.tsx";
import { isStagePlayed } from "../../components/stage/stage-presses.ts";
import { CostumeSession } from "../../lib/costumes/costume-session.ts";
import { useProjectFonts } from "../../lib/fonts/project-fonts.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { IMPORTING } from "../../lib/uploads/import-files.ts";
import { openFontsModal } from "../../reducers/modals.ts";
import { usePageWidth } from "../editor-windows/use-page-width.ts";

interface Props {
  selectedCostumeIndex: number;
  vm: VirtualMachine;
}

/** The paint editor on the selected costume. */
export const PaintEditorWrapper = ErrorBoundaryHOC("paint")(function PaintEditorWrapper(props: Props) {
  const { selectedCostumeIndex, vm } = props;
  const { dispatch } = useEditorStore();
  // Costumes can be renamed and replaced from elsewhere.
  useEditorState((state) => state.zorbelGui.targets);
  const isImporting = useEditorState(({ zorbelGui }) =>
    zorbelGui.alerts.alertsList.some(({ alertId }) => alertId === IMPORTING),
  );
  const { isRtl, locale } = useEditorState((state) => state.locales);
  const { theme } = useEditorState((state) => state.zorbelGui.theme);
  const stage = useEditorState((state) => state.zorbelGui.customStageSize);
  const pageWidth = usePageWidth();
  const customFonts = useProjectFonts(vm.runtime.fontManager);

  // Counting up gives a different state each time, which forces a render although the session's
  // own fields are invisible to React.
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const session = useMemo(() => new CostumeSession(vm, redraw), [vm]);
  // What `start` returns becomes the cleanup when the session is replaced or the editor goes.
  // Effects run in order, so a session is started before it first follows.
  useLayoutEffect(() => session.start(), [session]);
  // Has no dependency list on purpose: a costume can be replaced while index, importing state and
  // stage size remain the same.
  useLayoutEffect(() => session.follow({ index: selectedCostumeIndex, isImporting, stage }));

  const handlers = useMemo(
    () => ({
      async fontInlineFn(svg: string) {
        await loadDrawingLetters(svg);
        // The fonts are asked for after the wait, so those added in the meantime count too.
        return inlineSvgFonts(cutLongLines(svg), vm.runtime.fontManager.getFonts());
      },
      onClose: session.onClose,
      onManageFonts: () => dispatch(openFontsModal()),
      onRedoLater: session.onRedoLater,
      onUndoEarlier: session.onUndoEarlier,
      onUpdateImage: session.onUpdateImage,
    }),
    [dispatch, session, vm],
  );

  const costumes = vm.editingTarget?.getCostumes() ?? [];
  // The index may lie beyond a list that has just become shorter: 3 with two costumes left becomes
  // 1. An empty list gives -1, so `costume` is undefined and nothing is drawn.
  const index = Math.min(selectedCostumeIndex, costumes.length - 1);
  const costume = costumes[index];
  if (!session.shown || !costume) return null;
  return (
    <PaintEditor
      {...handlers}
      {...session.shown}
      customFonts={customFonts}
      hasEarlierSteps={session.hasEarlierSteps}
      hasLaterSteps={session.hasLaterSteps}
      height={stage.height}
      isPlaying={isStagePlayed}
      locale={locale}
      name={costume.name}
      pageWidth={pageWidth}
      rtl={isRtl}
      theme={theme.isDark() ? "dark" : "light"}
      width={stage.width}
      onUpdateName={(name) => {
        // It may have moved or gone since.
        const place = vm.editingTarget?.getCostumes().indexOf(costume) ?? -1;
        // Searches by object, not by the index of the render: if the costume was moved from 2 to 0
        // while its name was typed, 0 is renamed. A deleted one is skipped.
        if (place !== -1) vm.renameCostume(place, name);
      }}
    />
  );
});
