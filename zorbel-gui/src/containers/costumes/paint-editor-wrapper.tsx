import { useEffect, useMemo, useRef, useState } from "react";
import PaintEditor from "#paint-editor/index.ts";
import type { PaintHost } from "#paint-editor/session/host.ts";
import { mounted } from "#paint-editor/session/session.ts";
import type { Costume } from "#runtime/model/records.ts";
import { inlineSvgFonts, sanitizeSvg } from "#runtime/svg/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { ErrorBoundaryHOC } from "../../lib/error-boundary-hoc.tsx";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { IMPORTING } from "../../lib/uploads/import-files.ts";
import { openFontsModal } from "../../reducers/modals.ts";

interface Props {
  selectedCostumeIndex: number;
  vm: VirtualMachine;
}

type Opened = Pick<
  PaintHost,
  "image" | "imageFormat" | "imageId" | "rotationCenterX" | "rotationCenterY" | "zoomLevelId"
>;

/** The fonts of the project, as they are now. */
function useFonts({ runtime: { fontManager } }: VirtualMachine) {
  const [fonts, setFonts] = useState(() => fontManager.getFonts());
  useEffect(() => {
    const update = () => setFonts(fontManager.getFonts());
    fontManager.on("change", update);
    return () => {
      fontManager.off("change", update);
    };
  }, [fontManager]);
  return fonts;
}

/** Milliseconds between two costumes that belong to a quick series. */
const HURRY = 300;

/** False while one costume follows another, as when files are imported: only the last one is to be opened. */
function useIsAtRest(imageId: string): boolean {
  const isImporting = useEditorState(({ zorbelGui }) =>
    zorbelGui.alerts.alertsList.some(({ alertId }) => alertId === IMPORTING),
  );
  const [restingId, setRestingId] = useState(imageId);
  const last = useRef({ imageId, isImporting, time: Number.NEGATIVE_INFINITY });
  const now = performance.now();
  const isNew = last.current.imageId !== imageId;
  const isHurried = isNew && now - last.current.time < HURRY;
  const isImported = last.current.isImporting && !isImporting;
  if (isNew) last.current.time = now;
  Object.assign(last.current, { imageId, isImporting });
  if (((isNew && !isHurried && !isImporting) || isImported) && restingId !== imageId) setRestingId(imageId);
  useEffect(() => {
    if (isImporting) return;
    const timer = setTimeout(setRestingId, HURRY, imageId);
    return () => clearTimeout(timer);
  }, [imageId, isImporting]);
  return restingId === imageId;
}

/** The paint editor on the selected costume. */
export const PaintEditorWrapper = ErrorBoundaryHOC("paint")(function PaintEditorWrapper(props: Props) {
  const { selectedCostumeIndex, vm } = props;
  const { dispatch } = useEditorStore();
  // Costumes can be renamed and replaced from elsewhere.
  useEditorState((state) => state.zorbelGui.targets);
  const isRtl = useEditorState((state) => state.locales.isRtl);
  const { theme } = useEditorState((state) => state.zorbelGui.theme);
  const { width, height } = useEditorState((state) => state.zorbelGui.customStageSize);
  const customFonts = useFonts(vm);
  const [, setStored] = useState(0);

  /** Costumes that were opened, since an edit may come in when another one is already selected. */
  const costumes = useRef(new Map<string, { costume: Costume; targetId: string }>());
  /** Pictures on their way into the project. */
  const storing = useRef(new Map<Costume, Promise<void>>());
  const opened = useRef<Opened>({});

  const target = vm.editingTarget;
  const all = target?.getCostumes() ?? [];
  const index = Math.min(selectedCostumeIndex, all.length - 1);
  const costume = all[index];
  const imageId = target && costume ? `${target.id}${costume.skinId}` : "";
  const isAtRest = useIsAtRest(imageId);
  // A costume whose last edit is still being stored would be opened without it.
  if (target && costume && isAtRest && imageId !== opened.current.imageId && !storing.current.has(costume)) {
    const { rotationCenterX, rotationCenterY, dataFormat: imageFormat } = costume;
    const image = vm.getCostume(index) ?? undefined;
    const isVector = imageFormat === "svg" && image !== undefined;
    costumes.current.set(imageId, { costume, targetId: target.id });
    opened.current = {
      image: isVector ? sanitizeSvg.sanitizeSvgText(image) : image,
      imageFormat,
      imageId,
      rotationCenterX,
      rotationCenterY,
      zoomLevelId: target.id,
    };
  }

  const handlers = useMemo(
    () => ({
      onUpdateImage: (...[isVector, image, centreX, centreY, editedId]: Parameters<PaintHost["onUpdateImage"]>) => {
        const edited = costumes.current.get(editedId ?? "");
        const place = edited && vm.runtime.getTargetById(edited.targetId)?.getCostumes().indexOf(edited.costume);
        if (!edited || place === undefined || place === -1) return;
        if (isVector) {
          vm.updateSvg(place, image as string, centreX, centreY, edited.targetId);
          return;
        }
        const stored = vm.updateBitmap(place, image as ImageData, centreX, centreY, 2, edited.targetId).finally(() => {
          if (storing.current.get(edited.costume) !== stored) return;
          storing.current.delete(edited.costume);
          setStored((count) => count + 1);
        });
        storing.current.set(edited.costume, stored);
      },
      fontInlineFn: (svg: string) => inlineSvgFonts(svg, vm.runtime.fontManager.getFonts()),
      onManageFonts: () => dispatch(openFontsModal()),
    }),
    [dispatch, vm],
  );

  // Whoever reads the project wants the last stroke in it.
  useEffect(() => {
    const finish = () => mounted.session?.finishReports();
    vm.runtime.on("EDITS_WANTED", finish);
    return () => {
      vm.runtime.off("EDITS_WANTED", finish);
    };
  }, [vm]);

  if (!opened.current.imageId || !costume) return null;
  return (
    <PaintEditor
      {...handlers}
      {...opened.current}
      customFonts={customFonts}
      height={height}
      isOutdated={imageId !== opened.current.imageId}
      name={costume.name}
      rtl={isRtl}
      theme={theme.isDark() ? "dark" : "light"}
      width={width}
      onUpdateName={(name) => vm.renameCostume(index, name)}
    />
  );
});
