import { useEffect } from "react";
import { AudioEngine } from "#runtime/audio/index.ts";
import { ExtensionDebugService } from "#runtime/debug/extension-debug.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { Wrapper } from "../../lib/editor-props.ts";
import { showProjectFonts } from "../../lib/fonts/project-fonts.ts";
import { guiLog } from "../../lib/log.ts";
import { loadProject, showProjectError } from "../../lib/project/load-project.ts";
import { fetchProjectData } from "../../lib/project/project-fetcher.ts";
import { guiStorage } from "../../lib/storage/gui-storage.ts";
import { useChanges, useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { setProjectUnchanged } from "../../reducers/project-changed.ts";
import {
  defaultProjectId,
  getIsFetching,
  getIsLoading,
  getIsLoadingWithId,
  onLoadedProject,
  projectStateError,
} from "../../reducers/project-state.ts";
import type { AppStore, RootState } from "../../reducers/store.ts";

/** Fonts that projects may not bring themselves, since the editor's own texts use them. */
const RESTRICTED_FONTS = ["Helvetica Neue", "Helvetica", "Arial"];

/** The mark stays on the runtime itself, which outlives every change of language. */
type PreparedVm = VirtualMachine & { initialized?: boolean };

function prepareVm(vm: PreparedVm, { locales, zorbelGui }: RootState): void {
  if (vm.initialized) return;
  Object.assign(globalThis, { vm, ZorbelExtensionDebug: new ExtensionDebugService() });
  try {
    vm.attachAudioEngine(new AudioEngine());
  } catch (error) {
    guiLog.error("could not create zorbel-audio", error);
  }
  for (const font of RESTRICTED_FONTS) vm.runtime.fontManager.restrictFont(font);
  showProjectFonts(vm.runtime.fontManager);
  // Whoever changes the project here says so. What add-ons show follows its steps, whatever the user does.
  vm.runtime.frameLoop.mayRest = true;
  for (const event of ["pointerdown", "keydown"]) {
    window.addEventListener(event, () => vm.runtime.frameLoop.wake(), { capture: true, passive: true });
  }
  vm.initialized = true;
  vm.setLocale(locales.locale, locales.messages);
  const { width, height } = zorbelGui.customStageSize;
  vm.setStageSize(width, height);
}

/** Where the user's own default project does not load, no window would open again without the one that ships. */
async function loadOwnOrShipped(store: AppStore): Promise<void> {
  const { vm, projectState } = store.getState().zorbelGui;
  try {
    await loadProject(vm, projectState.projectData);
  } catch (error) {
    if (projectState.loadingState !== "LOADING_VM_NEW_DEFAULT" || !guiStorage.hasCustomDefaultProject) throw error;
    showProjectError(store, error);
    guiStorage.cacheDefaultProject(null);
    await loadProject(vm, await fetchProjectData(defaultProjectId));
  }
}

/** Loads the project that the fetcher has put into the store. */
async function loadFetchedProject(store: AppStore, canSave: boolean): Promise<void> {
  const { vm } = store.getState().zorbelGui;
  try {
    await loadOwnOrShipped(store);
    const loaded = onLoadedProject(store.getState().zorbelGui.projectState.loadingState, canSave, true);
    if (loaded) store.dispatch(loaded);
    // A turn later: the load itself reports changes.
    setTimeout(() => {
      store.dispatch(setProjectUnchanged());
      if (!store.getState().zorbelGui.vmStatus.started) vm.runtime.renderer?.draw();
    });
    // Opening the system's sound makes the page wait; neither the start nor the first sound should.
    requestIdleCallback(() => void vm.runtime.audioEngine?.audioContext);
  } catch (error) {
    guiLog.error("could not load the project", error);
    store.dispatch(projectStateError(error));
  }
}

/** Prepares the runtime once in a page, starts it, and loads fetched projects into it. */
export const VMManagerHOC: Wrapper = (Inner) =>
  function VMManager(props) {
    const store = useEditorStore();
    const vm = useEditorState((state) => state.zorbelGui.vm);
    const isPlayerOnly = useEditorState((state) => state.zorbelGui.mode.isPlayerOnly);
    const isStarted = useEditorState((state) => state.zorbelGui.vmStatus.started);
    // Text bubbles and monitors measure with the fonts, so no project loads before these are there.
    const canLoad = useEditorState(
      ({ zorbelGui }) => zorbelGui.fontsLoaded && getIsLoadingWithId(zorbelGui.projectState.loadingState),
    );
    // Loading stops the runtime; starting it in the middle would show half a project.
    const isBusy = useEditorState(({ zorbelGui: { projectState } }) => {
      return getIsFetching(projectState.loadingState) || getIsLoading(projectState.loadingState);
    });

    useEffect(() => {
      prepareVm(vm, store.getState());
    }, [store, vm]);

    useEffect(() => {
      if (!isPlayerOnly && !isStarted && !isBusy) vm.start();
    }, [vm, isPlayerOnly, isStarted, isBusy]);

    useChanges("vm-manager", { canLoad }, (before) => {
      if (canLoad && !before.canLoad) loadFetchedProject(store, Boolean(props.canSave));
    });

    return <Inner {...props} />;
  };
