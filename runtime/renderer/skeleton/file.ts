// What a skeleton file holds, newer and older forms side by side.

import type { BonePose } from "./data.ts";

export interface BoneFile {
  name: string;
  parent?: string;
  length?: number;
  rotation?: number;
  x?: number;
  y?: number;
  scaleX?: number;
  scaleY?: number;
  shearX?: number;
  shearY?: number;
  inherit?: string;
  /** Older name of `inherit`. */
  transform?: string;
}

export interface AttachmentFile {
  type?: string;
  name?: string;
  path?: string;
  color?: string;
  x?: number;
  y?: number;
  rotation?: number;
  scaleX?: number;
  scaleY?: number;
  width?: number;
  height?: number;
  uvs?: number[];
  triangles?: number[];
  vertices?: number[];
  vertexCount?: number;
  hull?: number;
  /** Of linked meshes: the mesh, its skin and slot, and whether they are deformed alike. */
  parent?: string;
  skin?: string;
  slot?: string;
  timelines?: boolean;
  deform?: boolean;
  end?: string;
  closed?: boolean;
  sequence?: { start?: number; digits?: number; setup?: number };
}

/** By slot, then by name. */
export type AttachmentsFile = Record<string, Record<string, AttachmentFile>>;

export interface KeyFile {
  time?: number;
  /** Older files have the first number here, and the others beside it. */
  curve?: "stepped" | number | number[];
  c2?: number;
  c3?: number;
  c4?: number;
  [value: string]: unknown;
}

/** By what they change. */
export type TimelinesFile = Record<string, KeyFile[]>;

export interface AnimationFile {
  bones?: Record<string, TimelinesFile>;
  slots?: Record<string, TimelinesFile>;
  ik?: Record<string, KeyFile[]>;
  transform?: Record<string, KeyFile[]>;
  path?: Record<string, TimelinesFile>;
  /** Older name of `path`. */
  paths?: Record<string, TimelinesFile>;
  /** By skin, slot and attachment. */
  attachments?: Record<string, Record<string, Record<string, TimelinesFile>>>;
  deform?: Record<string, Record<string, Record<string, KeyFile[]>>>;
  drawOrder?: KeyFile[];
  /** Oldest name of `drawOrder`. */
  draworder?: KeyFile[];
  events?: KeyFile[];
  [others: string]: unknown;
}

/** The shares of transform constraints. Older files have one for each pair. */
export interface TransformMixFile {
  mixRotate?: number;
  mixX?: number;
  mixY?: number;
  mixScaleX?: number;
  mixScaleY?: number;
  mixShearY?: number;
  rotateMix?: number;
  translateMix?: number;
  scaleMix?: number;
  shearMix?: number;
}

export interface SkeletonFile {
  skeleton: { spine?: string; width?: number; height?: number };
  bones: BoneFile[];
  slots?: {
    name: string;
    bone: string;
    attachment?: string | null;
    color?: string;
    dark?: string;
    blend?: string;
  }[];
  skins: { name: string; attachments?: AttachmentsFile }[] | Record<string, AttachmentsFile>;
  ik?: {
    name: string;
    order?: number;
    bones: string[];
    target: string;
    mix?: number;
    bendPositive?: boolean;
    stretch?: boolean;
    compress?: boolean;
  }[];
  transform?: ({
    name: string;
    order?: number;
    bones: string[];
    target: string;
    local?: boolean;
    relative?: boolean;
  } & Partial<BonePose> &
    TransformMixFile)[];
  path?: ({
    name: string;
    order?: number;
    bones: string[];
    target: string;
    positionMode?: string;
    spacingMode?: string;
    rotateMode?: string;
    rotation?: number;
    position?: number;
    spacing?: number;
  } & TransformMixFile)[];
  physics?: unknown[];
  events?: Record<string, { int?: number; float?: number; string?: string }>;
  animations: Record<string, AnimationFile>;
}
