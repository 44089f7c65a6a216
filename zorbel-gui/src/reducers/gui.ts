import { applyMiddleware, combineReducers } from "redux";
import { alertsInitialState, alertsReducer } from "./alerts.ts";
import { assetDragInitialState, assetDragReducer } from "./asset-drag.ts";
import { blockDragInitialState, blockDragReducer } from "./block-drag.ts";
import { cardsInitialState, cardsReducer } from "./cards.ts";
import { collaborationInitialState, collaborationReducer } from "./collaboration.ts";
import { colorPickerInitialState, colorPickerReducer } from "./color-picker.ts";
import { connectionModalInitialState, connectionModalReducer } from "./connection-modal.ts";
import { customProceduresInitialState, customProceduresReducer } from "./custom-procedures.ts";
import { customStageSizeInitialState, customStageSizeReducer } from "./custom-stage-size.ts";
import { editorTabInitialState, editorTabReducer } from "./editor-tab.ts";
import { fontsLoadedInitialState, fontsLoadedReducer } from "./fonts-loaded.ts";
import { hoveredTargetInitialState, hoveredTargetReducer } from "./hovered-target.ts";
import { menusInitialState, menusReducer } from "./menus.ts";
import { micIndicatorInitialState, micIndicatorReducer } from "./mic-indicator.ts";
import { callBack, loadLanguage, throttleActions } from "./middleware.ts";
import { modalsInitialState, modalsReducer } from "./modals.ts";
import { modeInitialState, modeReducer } from "./mode.ts";
import { monitorLayoutInitialState, monitorLayoutReducer } from "./monitor-layout.ts";
import { monitorsInitialState, monitorsReducer } from "./monitors.ts";
import { pqInitialState, pqReducer } from "./pq.ts";
import { projectChangedInitialState, projectChangedReducer } from "./project-changed.ts";
import { projectStateInitialState, projectStateReducer } from "./project-state.ts";
import { projectTitleInitialState, projectTitleReducer } from "./project-title.ts";
import { restoreDeletionInitialState, restoreDeletionReducer } from "./restore-deletion.ts";
import { stageSizeInitialState, stageSizeReducer } from "./stage-size.ts";
import { targetsInitialState, targetsReducer } from "./targets.ts";
import { themeInitialState, themeReducer } from "./theme.ts";
import { timeTravelInitialState, timeTravelReducer } from "./time-travel.ts";
import { timeoutInitialState, timeoutReducer } from "./timeout.ts";
import { toolboxInitialState, toolboxReducer } from "./toolbox.ts";
import { vmInitialState, vmReducer } from "./vm.ts";
import { vmStatusInitialState, vmStatusReducer } from "./vm-status.ts";
import { workspaceMetricsInitialState, workspaceMetricsReducer } from "./workspace-metrics.ts";

/** The interface state of an editor window. Slices hold live objects: nothing here is frozen or serialised. */
export const guiReducer = combineReducers({
  alerts: alertsReducer,
  assetDrag: assetDragReducer,
  blockDrag: blockDragReducer,
  cards: cardsReducer,
  colorPicker: colorPickerReducer,
  collaboration: collaborationReducer,
  connectionModal: connectionModalReducer,
  customStageSize: customStageSizeReducer,
  customProcedures: customProceduresReducer,
  editorTab: editorTabReducer,
  mode: modeReducer,
  hoveredTarget: hoveredTargetReducer,
  stageSize: stageSizeReducer,
  menus: menusReducer,
  micIndicator: micIndicatorReducer,
  modals: modalsReducer,
  monitors: monitorsReducer,
  monitorLayout: monitorLayoutReducer,
  projectChanged: projectChangedReducer,
  projectState: projectStateReducer,
  projectTitle: projectTitleReducer,
  fontsLoaded: fontsLoadedReducer,
  restoreDeletion: restoreDeletionReducer,
  targets: targetsReducer,
  theme: themeReducer,
  timeout: timeoutReducer,
  timeTravel: timeTravelReducer,
  toolbox: toolboxReducer,
  pq: pqReducer,
  vm: vmReducer,
  vmStatus: vmStatusReducer,
  workspaceMetrics: workspaceMetricsReducer,
});
export default guiReducer;

export type GuiState = ReturnType<typeof guiReducer>;

export const guiInitialState: GuiState = {
  alerts: alertsInitialState,
  assetDrag: assetDragInitialState,
  blockDrag: blockDragInitialState,
  cards: cardsInitialState,
  colorPicker: colorPickerInitialState,
  collaboration: collaborationInitialState,
  connectionModal: connectionModalInitialState,
  customStageSize: customStageSizeInitialState,
  customProcedures: customProceduresInitialState,
  editorTab: editorTabInitialState,
  mode: modeInitialState,
  hoveredTarget: hoveredTargetInitialState,
  stageSize: stageSizeInitialState,
  menus: menusInitialState,
  micIndicator: micIndicatorInitialState,
  modals: modalsInitialState,
  monitors: monitorsInitialState,
  monitorLayout: monitorLayoutInitialState,
  projectChanged: projectChangedInitialState,
  projectState: projectStateInitialState,
  projectTitle: projectTitleInitialState,
  fontsLoaded: fontsLoadedInitialState,
  restoreDeletion: restoreDeletionInitialState,
  targets: targetsInitialState,
  theme: themeInitialState,
  timeout: timeoutInitialState,
  timeTravel: timeTravelInitialState,
  toolbox: toolboxInitialState,
  pq: pqInitialState,
  vm: vmInitialState,
  vmStatus: vmStatusInitialState,
  workspaceMetrics: workspaceMetricsInitialState,
};

/** Store enhancer. `callBack` stands behind the throttle, so that it sees only actions that reach the reducers. */
export const guiMiddleware = applyMiddleware(throttleActions, loadLanguage, callBack);

// How the window starts. Each replaces one slice of the initial state.

export const initPlayer = (state: GuiState): GuiState => ({
  ...state,
  mode: {
    isEmbedded: false,
    isFullScreen: state.mode.isFullScreen,
    isPlayerOnly: true,
    hasEverEnteredEditor: false,
  },
});

export const initFullScreen = (state: GuiState): GuiState => ({
  ...state,
  mode: { ...state.mode, isEmbedded: false, isFullScreen: true },
});

export const initEmbedded = (state: GuiState): GuiState => ({
  ...state,
  mode: { isEmbedded: true, isFullScreen: false, isPlayerOnly: true, hasEverEnteredEditor: false },
});

export const initTelemetryModal = (state: GuiState): GuiState => ({
  ...state,
  modals: { ...modalsInitialState, telemetryModal: true },
});

export const initTutorialCard = (state: GuiState, activeDeckId: string): GuiState => ({
  ...state,
  cards: { ...cardsInitialState, visible: true, activeDeckId },
});
