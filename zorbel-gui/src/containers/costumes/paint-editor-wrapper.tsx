import { useEffect, useMemo, useRef, useState } from "react";
import PaintEditor from "#paint-editor/index.ts";
import type { PaintHost } from "#paint-editor/session/host.ts";
import { mounted } from "#paint-editor/session/session.ts";
import { writeSnapshot } from "#paint-editor/session/written-version.ts";
import type { UndoSnapshot } from "#paint-editor/store/undo.ts";
import type { Costume } from "#runtime/model/records.ts";
import { inlineSvgFonts, sanitizeSvg } from "#runtime/svg/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { ErrorBoundaryHOC } from "../../components/gui/error-boundary/error-boundary-hoc.tsx";
import { mergeVersions, readVersion, type Version } from "../../lib/merge-drawings/index.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { IMPORTING } from "../../lib/uploads/import-files.ts";
import { openFontsModal } from "../../reducers/modals.ts";
import { usePageWidth } from "../editor-windows/use-page-width.ts";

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

/** A costume that was opened. */
interface Edited {
  costume: Costume;
  targetId: string;
  /** What the editor shows: what was opened, or drawn last. */
  shown(): Promise<Version | null>;
  /** The file that holds just that. Another one means that somebody else has drawn as well. */
  file: string | null;
  /** Strokes that are being put together with those of others. */
  merging: Promise<void> | null;
  /** What the user has done since he chose the costume, up to when it was last opened again with strokes of others. */
  earlier: Step[];
}

type Step = [before: UndoSnapshot, after: UndoSnapshot];

/** What can be undone in the editor now. */
function stepsTaken(): Step[] {
  const { stack, pointer } = mounted.session?.state.undo ?? { stack: [], pointer: -1 };
  return stack.slice(1, pointer + 1).map((after, i) => [stack[i]!, after]);
}

/** How long the user rests after a stroke, and the pointer anyway, before somebody else's strokes are shown, in milliseconds. */
const [REST_AFTER_STROKE, REST_OF_POINTER] = [1000, 300];

/** Whether the user is drawing or writing at this moment, has just done so or may be about to. */
function useIsDrawing(): () => boolean {
  const pointer = useRef({ isPressed: false, stroke: Number.NEGATIVE_INFINITY, move: Number.NEGATIVE_INFINITY });
  useEffect(() => {
    const note = ({ buttons }: PointerEvent) => {
      const now = performance.now();
      const { isPressed, stroke } = pointer.current;
      const isStroke = buttons > 0 || isPressed;
      pointer.current = { isPressed: buttons > 0, stroke: isStroke ? now : stroke, move: now };
    };
    const end = new AbortController();
    for (const type of ["pointerdown", "pointermove", "pointerup"] as const) {
      window.addEventListener(type, note, { capture: true, passive: true, signal: end.signal });
    }
    return () => end.abort();
  }, []);
  return () => {
    const { isPressed, stroke, move } = pointer.current;
    const isWriting = Boolean(mounted.session?.state.textEditTarget);
    const now = performance.now();
    return isPressed || isWriting || now - stroke < REST_AFTER_STROKE || now - move < REST_OF_POINTER;
  };
}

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
  const pageWidth = usePageWidth();
  const customFonts = useFonts(vm);
  const [, setStored] = useState(0);

  /** Costumes that were opened, since an edit may come in when another one is already selected. */
  const costumes = useRef(new Map<string, Edited>());
  /** Pictures on their way into the project. */
  const storing = useRef(new Map<Costume, Promise<void>>());
  const opened = useRef<Opened>({});
  /** How often a step was undone that the editor itself no longer knew. It has to open the costume again each time. */
  const undone = useRef(new WeakMap<Costume, number>());

  const target = vm.editingTarget;
  const all = target?.getCostumes() ?? [];
  const index = Math.min(selectedCostumeIndex, all.length - 1);
  const costume = all[index];
  const imageId = target && costume ? `${target.id}${costume.skinId}${undone.current.get(costume) ?? ""}` : "";
  const isAtRest = useIsAtRest(imageId);
  const isDrawing = useIsDrawing();
  const isUndoing = useRef(false);
  /** The costume is still the same, but somebody else has drawn in it. That can wait until the user rests. */
  const hasOthersStrokes =
    costume !== undefined &&
    imageId !== opened.current.imageId &&
    costumes.current.get(opened.current.imageId ?? "")?.costume === costume;
  const former = hasOthersStrokes ? costumes.current.get(opened.current.imageId ?? "") : undefined;
  const waits = hasOthersStrokes && !isUndoing.current && isDrawing();
  useEffect(() => {
    if (!waits) return;
    const timer = setInterval(() => !isDrawing() && setStored((count) => count + 1), 100);
    return () => clearInterval(timer);
  });
  // A costume whose last edit is still being stored would be opened without it.
  const isStored = costume !== undefined && !storing.current.has(costume);
  if (target && costume && isAtRest && !waits && imageId !== opened.current.imageId && isStored) {
    const { rotationCenterX, rotationCenterY, dataFormat: imageFormat } = costume;
    const image = vm.getCostume(index) ?? undefined;
    const isVector = imageFormat === "svg" && image !== undefined;
    const file = { ...costume };
    costumes.current.set(imageId, {
      costume,
      targetId: target.id,
      shown: async () => (file.asset ? readVersion(file.asset, file) : null),
      file: costume.md5ext,
      merging: null,
      earlier: former ? [...former.earlier, ...stepsTaken()] : [],
    });
    isUndoing.current = false;
    opened.current = {
      image: isVector ? sanitizeSvg.sanitizeSvgText(image) : image,
      imageFormat,
      imageId,
      rotationCenterX,
      rotationCenterY,
      zoomLevelId: target.id,
    };
  }

  const handlers = useMemo(() => {
    const store = (edited: Edited, version: Version, holdsShown: boolean) => {
      const { costume, targetId } = edited;
      const place = vm.runtime.getTargetById(targetId)?.getCostumes().indexOf(costume) ?? -1;
      if (place === -1) return;
      const { centreX, centreY } = version;
      const noteFile = () => {
        edited.file = holdsShown ? costume.md5ext : null;
      };
      if (version.isVector) {
        vm.updateSvg(place, version.text, centreX, centreY, targetId);
        noteFile();
        return;
      }
      const stored = vm.updateBitmap(place, version.image, centreX, centreY, 2, targetId).finally(() => {
        if (storing.current.get(costume) !== stored) return;
        storing.current.delete(costume);
        noteFile();
        setStored((count) => count + 1);
      });
      storing.current.set(costume, stored);
    };

    /** Keeps what others have drawn in the meantime, which the editor does not show yet. */
    const storeWithOthers = async (edited: Edited, shown: Edited["shown"], version: Version) => {
      const { costume } = edited;
      const theirs = costume.asset ? await readVersion(costume.asset, costume) : null;
      const merged = mergeVersions(await shown(), theirs, version);
      store(edited, merged ?? version, merged === null);
    };

    /** Takes a step back and leaves what others have drawn since. */
    const undoEarlier = async (edited: Edited) => {
      const { costume, earlier } = edited;
      isUndoing.current = true;
      const step = earlier.pop();
      const now = step && costume.asset ? await readVersion(costume.asset, costume) : null;
      const merged = step && mergeVersions(writeSnapshot(step[1]), now, writeSnapshot(step[0]));
      isUndoing.current = Boolean(merged);
      if (!merged) return;
      store(edited, merged, false);
      undone.current.set(costume, (undone.current.get(costume) ?? 0) + 1);
      setStored((count) => count + 1);
    };

    return {
      onUndoEarlier: () => {
        const edited = costumes.current.get(opened.current.imageId ?? "");
        if (edited && !edited.merging && !isUndoing.current) void undoEarlier(edited);
      },
      onUpdateImage: (...[isVector, image, centreX, centreY, editedId]: Parameters<PaintHost["onUpdateImage"]>) => {
        const edited = costumes.current.get(editedId ?? "");
        if (!edited) return;
        const version = (
          isVector ? { isVector, text: image, centreX, centreY } : { isVector, image, centreX, centreY }
        ) as Version;
        const { shown, costume, file, merging } = edited;
        edited.shown = async () => version;
        if (!merging && costume.md5ext === file) {
          store(edited, version, true);
          return;
        }
        const done = (merging ?? Promise.resolve())
          .then(() => storeWithOthers(edited, shown, version))
          .finally(() => {
            if (edited.merging === done) edited.merging = null;
          });
        edited.merging = done;
      },
      fontInlineFn: (svg: string) => inlineSvgFonts(svg, vm.runtime.fontManager.getFonts()),
      onManageFonts: () => dispatch(openFontsModal()),
    };
  }, [dispatch, vm]);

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
      hasEarlierSteps={(costumes.current.get(opened.current.imageId)?.earlier.length ?? 0) > 0}
      height={height}
      isOutdated={imageId !== opened.current.imageId && !hasOthersStrokes}
      name={costume.name}
      pageWidth={pageWidth}
      rtl={isRtl}
      theme={theme.isDark() ? "dark" : "light"}
      width={width}
      onUpdateName={(name) => vm.renameCostume(index, name)}
    />
  );
});
