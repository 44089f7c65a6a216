/*
 * Describes the on/off settings as data: texts, a test that reads the state and a function that
 * makes the change. The tests look only at the store's state, while the setters, apart from the
 * one for the custom UI, call the vm and write nothing to the store themselves. A row thus shows a
 * change only once the state has followed the vm. The lists are drawn in the order in which they
 * stand here.
 */
import type { MessageDescriptor } from "react-intl";
import { setCustomUI } from "../../../reducers/pq.ts";
import type { AppStore, RootState } from "../../../reducers/store.ts";

/**
 * The part of the state that isOn and get receive, so that they need not know the path to it.
 */
type Gui = RootState["zorbelGui"];

export interface CustomValue {
  /**
   * Has to match the placeholder in the switch's help exactly, without the braces.
   */
  name: string;
  link: MessageDescriptor;
  question: MessageDescriptor;
  /**
   * Supplies the current number, which is offered as the default answer to the question.
   */
  get: (gui: Gui) => number;
  /**
   * Gets finite numbers only, as the asking row drops everything else. No range is checked there,
   * so zero, negative and fractional values arrive here too.
   */
  set: (value: number, store: AppStore) => void;
}

/** A setting that is on or off. It is in force as soon as it is switched. */
export interface Switch {
  label: MessageDescriptor;
  help: MessageDescriptor;
  /** The page of the documentation about it. */
  slug: string;
  /** A link in the help, at the placeholder of its name, asks for a value that the switch does not offer. */
  custom?: CustomValue;
  /**
   * Run as a selector on the state, so it should be cheap and free of side effects.
   */
  isOn: (gui: Gui) => boolean;
  /**
   * Receives the new position of the switch, not the value behind it. Settings that are worded as
   * a removal therefore turn it round before passing it on.
   */
  set: (isOn: boolean, store: AppStore) => void;
}

/**
 * Fetches the vm at the time of the call, so the tables hold no reference to one and can be built
 * before any store exists.
 */
const vmOf = (store: AppStore) => store.getState().zorbelGui.vm;

/**
 * Shared by the switch and the link in its help, so that both take the same path to the vm.
 */
const setFramerate = (framerate: number, store: AppStore) => vmOf(store).setFramerate(framerate);

const setOpsPerFrame = (opsPerFrame: number, store: AppStore) => vmOf(store).setOpsPerFrame(opsPerFrame);

export const featuredSwitches: Switch[] = [
  {
    label: { id: "pq.settingsModal.fps", defaultMessage: "60 FPS (Custom FPS)", description: "Setting" },
    help: {
      id: "pq.settingsModal.fpsHelp",
      defaultMessage:
        "Runs scripts 60 times per second instead of 30. Most projects will not work properly with this enabled. You should try Interpolation with 60 FPS mode disabled if that is the case. {customFramerate}.",
      description: "Help of a setting",
    },
    slug: "custom-fps",
    custom: {
      name: "customFramerate",
      link: {
        id: "pq.settingsModal.fpsHelp.customFramerate",
        defaultMessage: "Click to use a framerate other than 30 or 60",
        description: "Link in the help",
      },
      question: { id: "pq.menuBar.newFramerate", defaultMessage: "New framerate:", description: "Asks for a number" },
      get: ({ pq }) => pq.framerate,
      set: setFramerate,
    },
    // Anything other than 30 counts as on. A custom 45 shows the switch as on, and so does 0.
    isOn: ({ pq }) => pq.framerate !== 30,
    // A custom rate is not remembered: from 45, switching off gives 30 and switching on again
    // gives 60.
    set: (isOn, store) => setFramerate(isOn ? 60 : 30, store),
  },
  {
    label: {
      id: "pq.settingsModal.opf",
      defaultMessage: "2 OpsPerFrame (Custom OpsPerFrame)",
      description: "Setting",
    },
    help: {
      id: "pq.settingsModal.opfHelp",
      defaultMessage: "Run the code multiple times within a frame.Open TurboMode will be better. {customOpsPerFrame}.",
      description: "Help of a setting",
    },
    slug: "opf",
    custom: {
      name: "customOpsPerFrame",
      link: {
        id: "pq.settingsModal.opfHelp.customOpsPerFrame",
        defaultMessage: "Click to use a OpsPerFrame other than 1 or 2",
        description: "Link in the help",
      },
      question: {
        id: "pq.menuBar.newOpsPerFrame",
        defaultMessage: "New OpsPerFrame:",
        description: "Asks for a number",
      },
      get: ({ pq }) => pq.opsPerFrame,
      set: setOpsPerFrame,
    },
    // One run per frame is the normal case; 2, 3 or any other number shows as on.
    isOn: ({ pq }) => pq.opsPerFrame !== 1,
    // As with the framerate, a custom number is lost here: from 5, off gives 1 and on again gives
    // 2.
    set: (isOn, store) => setOpsPerFrame(isOn ? 2 : 1, store),
  },
  {
    label: { id: "pq.settingsModal.interpolation", defaultMessage: "Interpolation", description: "Setting" },
    help: {
      id: "pq.settingsModal.interpolationHelp",
      defaultMessage:
        "Makes projects appear smoother by interpolating sprite motion. Interpolation should not be used on 3D projects, raytracers, pen projects, and laggy projects as interpolation will make them run slower without making them appear smoother.",
      description: "Help of a setting",
    },
    slug: "interpolation",
    isOn: ({ pq }) => pq.interpolation,
    set: (isOn, store) => vmOf(store).setInterpolation(isOn),
  },
  {
    label: { id: "pq.settingsModal.highQualityPen", defaultMessage: "High Quality Pen", description: "Setting" },
    help: {
      id: "pq.settingsModal.highQualityPenHelp",
      defaultMessage:
        "Allows pen projects to render at higher resolutions and disables some coordinate rounding in the editor. Not all projects benefit from this setting and it may impact performance.",
      description: "Help of a setting",
    },
    slug: "high-quality-pen",
    isOn: ({ pq }) => pq.highQualityPen,
    // The vm may have no renderer. The call is then skipped and the switch does nothing.
    set: (isOn, store) => vmOf(store).runtime.renderer?.setUseHighQualityRender(isOn),
  },
  {
    label: {
      id: "pq.settingsModal.offscreenDrawableCulling",
      defaultMessage: "Skip Offscreen Sprite Rendering",
      description: "Setting",
    },
    help: {
      id: "pq.settingsModal.offscreenDrawableCullingHelp",
      defaultMessage:
        "Skips drawing sprites and clones that are fully outside the stage during the normal stage render pass. Touching blocks, color picking, stamping, screenshots, and other renderer queries still use the original behavior.",
      description: "Help of a setting",
    },
    slug: "offscreen-drawable-culling",
    // An option that has not been set is undefined; Boolean turns that into false, so that the
    // checkbox gets a proper value.
    isOn: ({ pq }) => Boolean(pq.runtimeOptions.offscreenDrawableCulling),
    // Names only the option that changes. The same goes for the other switches that set runtime or
    // compiler options.
    set: (isOn, store) => vmOf(store).setRuntimeOptions({ offscreenDrawableCulling: isOn }),
  },
  {
    label: { id: "pq.settingsModal.warpTimer", defaultMessage: "Warp Timer", description: "Setting" },
    help: {
      id: "pq.settingsModal.warpTimerHelp",
      defaultMessage:
        "Makes scripts check if they are stuck in a long or infinite loop and run at a low framerate instead of getting stuck until the loop finishes. This fixes most crashes but has a significant performance impact, so it's only enabled by default in the editor.",
      description: "Help of a setting",
    },
    slug: "warp-timer",
    isOn: ({ pq }) => pq.compilerOptions.warpTimer,
    // Goes to the compiler options, not the runtime options that the entry above uses.
    set: (isOn, store) => vmOf(store).setCompilerOptions({ warpTimer: isOn }),
  },
];

export const limitSwitches: Switch[] = [
  {
    label: { id: "pq.settingsModal.infiniteClones", defaultMessage: "Infinite Clones", description: "Setting" },
    help: {
      id: "pq.settingsModal.infiniteClonesHelp",
      defaultMessage: "Disables Zorbel's 300 clone limit.",
      description: "Help of a setting",
    },
    slug: "infinite-clones",
    // Only an infinite limit counts as on. A project with a limit of 500 clones shows the switch
    // as off.
    isOn: ({ pq }) => pq.runtimeOptions.maxClones === Number.POSITIVE_INFINITY,
    // Switching off always gives 300, whatever limit was in force before the switch was turned on.
    set: (isOn, store) => vmOf(store).setRuntimeOptions({ maxClones: isOn ? Number.POSITIVE_INFINITY : 300 }),
  },
  {
    label: { id: "pq.settingsModal.removeFencing", defaultMessage: "Remove Fencing", description: "Setting" },
    help: {
      id: "pq.settingsModal.removeFencingHelp",
      defaultMessage:
        "Allows sprites to move offscreen, become as large or as small as they want, and makes touching blocks work offscreen.",
      description: "Help of a setting",
    },
    slug: "remove-fencing",
    // The option says that the fence is there, the switch that it is gone, so both directions are
    // negated. Turning round only one of them would make the checkbox show the opposite of what
    // was chosen.
    isOn: ({ pq }) => !pq.runtimeOptions.fencing,
    set: (isOn, store) => vmOf(store).setRuntimeOptions({ fencing: !isOn }),
  },
  {
    label: {
      id: "pq.settingsModal.removeMiscLimits",
      defaultMessage: "Remove Miscellaneous Limits",
      description: "Setting",
    },
    help: {
      id: "pq.settingsModal.removeMiscLimitsHelp",
      defaultMessage: "Removes sound effect limits and pen size limits.",
      description: "Help of a setting",
    },
    slug: "remove-misc-limits",
    // Negated like the fencing: miscLimits true means that the limits apply and the switch is off.
    isOn: ({ pq }) => !pq.runtimeOptions.miscLimits,
    set: (isOn, store) => vmOf(store).setRuntimeOptions({ miscLimits: !isOn }),
  },
];

/**
 * Stands outside the lists because the dialog places it by itself, between two rows that are not
 * switches.
 */
export const compilerSwitch: Switch = {
  label: { id: "pq.settingsModal.disableCompiler", defaultMessage: "Disable Compiler", description: "Setting" },
  help: {
    id: "pq.settingsModal.disableCompilerHelp",
    defaultMessage:
      "Disables the {APP_NAME} compiler. You may want to enable this while editing projects so that scripts update immediately. Otherwise, you should never enable this.",
    description: "Help of a setting",
  },
  slug: "disable-compiler",
  // On means that the compiler is off. With enabled true this gives false, and ticking the box
  // sends enabled: false.
  isOn: ({ pq }) => !pq.compilerOptions.enabled,
  set: (isOn, store) => vmOf(store).setCompilerOptions({ enabled: !isOn }),
};

export const customUISwitch: Switch = {
  label: {
    id: "pq.settingsModal.customUI",
    defaultMessage: "Use Custom UI (Separated Stage/Targets)",
    description: "Setting",
  },
  help: {
    id: "pq.settingsModal.customUIHelp",
    defaultMessage: "Switches between the custom separated-window stage/targets UI and the original single-window UI.",
    description: "Help of a setting",
  },
  slug: "new-ui",
  isOn: ({ pq }) => pq.customUI,
  // The one setter here that goes straight to the store; the vm has no part in how the editor is
  // laid out.
  set: (isOn, store) => store.dispatch(setCustomUI(isOn)),
};
