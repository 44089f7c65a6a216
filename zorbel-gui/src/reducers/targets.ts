import { slice } from "./slice.ts";

export interface CostumeRecord {
  name: string;
  asset: { assetId: string; encodeDataURI(contentType?: string): string };
  assetId: string;
  dataFormat: string;
  md5: string;
  md5ext: string;
  skinId: number;
  bitmapResolution: number;
  rotationCenterX: number;
  rotationCenterY: number;
  size: [number, number];
}
export interface SoundRecord {
  name: string;
  soundId: string;
  asset: { assetId: string; data: Uint8Array };
  assetId: string;
  dataFormat: string;
  format: string;
  rate: number;
  sampleCount: number;
  md5: string;
}

/** A sprite or the stage as the runtime reports it after every change. */
export interface TargetRecord {
  id: string;
  name: string;
  isStage: boolean;
  order?: number;
  x: number;
  y: number;
  size: number;
  direction: number;
  visible: boolean;
  draggable: boolean;
  rotationStyle: string;
  currentCostume: number;
  costume: CostumeRecord;
  costumeCount: number;
  costumes: CostumeRecord[];
  sounds: SoundRecord[];
}

export interface TargetsState {
  sprites: Record<string, TargetRecord & { order: number }>;
  /** Empty until the runtime has a stage. */
  stage: Partial<TargetRecord>;
  /** Absent until the first list arrives. */
  editingTarget?: string | null;
  highlightedTargetId: string | null;
  highlightedTargetTime: number | null;
}
export const targetsInitialState: TargetsState = {
  sprites: {},
  stage: {},
  highlightedTargetId: null,
  highlightedTargetTime: null,
};

const UPDATE_TARGET_LIST = "zorbel-gui/targets/UPDATE_TARGET_LIST";
const HIGHLIGHT_TARGET = "zorbel-gui/targets/HIGHLIGHT_TARGET";

export const targetsReducer = slice<TargetsState>(targetsInitialState, {
  [UPDATE_TARGET_LIST]: (state, { targets, editingTarget }: ReturnType<typeof updateTargets>) => ({
    ...state,
    sprites: Object.fromEntries(
      targets.filter((target) => !target.isStage).map((target, order) => [target.id, { order, ...target }]),
    ),
    stage: targets.find((target) => target.isStage) ?? {},
    editingTarget,
  }),
  [HIGHLIGHT_TARGET]: (state, { targetId, updateTime }) => ({
    ...state,
    highlightedTargetId: targetId,
    highlightedTargetTime: updateTime,
  }),
});

export const updateTargets = (targets: TargetRecord[], editingTarget: string | null) => ({
  type: UPDATE_TARGET_LIST,
  targets,
  editingTarget,
});
export const highlightTarget = (targetId: string) => ({ type: HIGHLIGHT_TARGET, targetId, updateTime: Date.now() });
