/*
 * Joins the slice reducers into the one state tree of the editor and builds the middleware around
 * it. An action passes the throttle first, then the wait for language texts, then callBack, and
 * only after that the combined reducer, which offers it to every slice. callBack looks the tree up
 * as `zorbelGui` in the store's state, so it has to be mounted under that key. The start functions
 * at the end work on a plain state value and dispatch nothing, so neither middleware nor reducers
 * run for them.
 */
import { applyMiddleware, combineReducers } from "redux";
import { alertsReducer } from "./alerts.ts";
import { assetDragReducer } from "./asset-drag.ts";
import { blockDragReducer } from "./block-drag.ts";
import { cardsReducer } from "./cards.ts";
import { collaborationReducer } from "./collaboration.ts";
import { colorPickerReducer } from "./color-picker.ts";
import { connectionModalReducer } from "./connection-modal.ts";
import { customProceduresReducer } from "./custom-procedures.ts";
import { customStageSizeReducer } from "./custom-stage-size.ts";
import { editorTabReducer } from "./editor-tab.ts";
import { fontsLoadedReducer } from "./fonts-loaded.ts";
import { hoveredTargetReducer } from "./hovered-target.ts";
import { lastChangeReducer } from "./last-change.ts";
import { menusReducer } from "./menus.ts";
import { micIndicatorReducer } from "./mic-indicator.ts";
import { callBack, loadLanguage, throttleActions } from "./middleware.ts";
import { modalsReducer } from "./modals.ts";
import { modeReducer } from "./mode.ts";
import { monitorLayoutReducer } from "./monitor-layout.ts";
import { monitorsReducer } from "./monitors.ts";
import { pqReducer } from "./pq.ts";
import { projectChangedReducer } from "./project-changed.ts";
import { projectStateReducer } from "./project-state.ts";
import { projectTitleReducer } from "./project-title.ts";
import { restoreDeletionReducer } from "./restore-deletion.ts";
import { stageSizeReducer } from "./stage-size.ts";
import { targetsReducer } from "./targets.ts";
import { themeReducer } from "./theme.ts";
import { timeTravelReducer } from "./time-travel.ts";
import { timeoutReducer } from "./timeout.ts";
import { toolboxReducer } from "./toolbox.ts";
import { vmReducer } from "./vm.ts";
import { vmStatusReducer } from "./vm-status.ts";
import { workspaceMetricsReducer } from "./workspace-metrics.ts";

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
  lastChange: lastChangeReducer,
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

/**
 * Derived from the reducer map, so a slice added there appears in this type, and in the selectors
 * that read it, without a second declaration.
 */
export type GuiState = ReturnType<typeof guiReducer>;

/** An action that no slice knows gives the start of each. */
export const guiInitialState = guiReducer(undefined, { type: "start" } as never);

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

/**
 * Leaves isPlayerOnly and hasEverEnteredEditor alone, and initPlayer in turn keeps isFullScreen.
 * The two can therefore be combined in either order with the same result: a full-screen player
 * that has not entered the editor.
 */
export const initFullScreen = (state: GuiState): GuiState => ({
  ...state,
  mode: { ...state.mode, isEmbedded: false, isFullScreen: true },
});

/**
 * Sets all four flags, so a full screen set earlier is lost. Running initFullScreen afterwards
 * would clear isEmbedded again.
 */
export const initEmbedded = (state: GuiState): GuiState => ({
  ...state,
  mode: { isEmbedded: true, isFullScreen: false, isPlayerOnly: true, hasEverEnteredEditor: false },
});

/**
 * Starts from the initial modals and not from those in `state`, so a dialog that an earlier step
 * opened is closed again.
 */
export const initTelemetryModal = (state: GuiState): GuiState => ({
  ...state,
  modals: { ...guiInitialState.modals, telemetryModal: true },
});

/**
 * Only the name changes; the rest of the pq slice is carried over.
 */
export const initUsername = (state: GuiState, username: string): GuiState => ({
  ...state,
  pq: { ...state.pq, username },
});

/**
 * Everything in the cards slice but the deck and its visibility goes back to the start, so no
 * progress from `state` carries over into the chosen deck.
 */
export const initTutorialCard = (state: GuiState, activeDeckId: string): GuiState => ({
  ...state,
  cards: { ...guiInitialState.cards, visible: true, activeDeckId },
});
