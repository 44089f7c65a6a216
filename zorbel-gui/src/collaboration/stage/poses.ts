import { ROTATION_STYLES, type Target } from "#runtime/model/target.ts";
import { isNumber } from "../fields.ts";

/** How a sprite stands on the stage. */
export const poseFields = ["x", "y", "direction", "size", "visible", "rotationStyle", "draggable"] as const;
export type PoseField = (typeof poseFields)[number];
export type Pose = Pick<Target, PoseField>;

/** A sprite in the user's hand is hidden on his stage alone: all others see it move. */
export const poseOf = (target: Target): Pose => ({
  ...(Object.fromEntries(poseFields.map((field) => [field, target[field]])) as Pose),
  ...(target.carriedTo && { ...target.carriedTo, visible: true }),
});

/** The values of a pose that came from outside, so far as they are any. */
export function readPose(given: unknown): Partial<Pose> {
  const { rotationStyle, ...others } = (typeof given === "object" && given ? given : {}) as Record<string, unknown>;
  const pose: Record<string, unknown> = {};
  for (const field of ["x", "y", "direction"]) if (Number.isFinite(others[field])) pose[field] = others[field];
  if (isNumber(others.size) && others.size >= 0) pose.size = others.size;
  for (const field of ["visible", "draggable"]) if (typeof others[field] === "boolean") pose[field] = others[field];
  if (ROTATION_STYLES.includes(rotationStyle as string)) pose.rotationStyle = rotationStyle;
  return pose;
}

/** Takes over exactly these values: the setters would cut and round them a second time. */
export function strike(target: Target, pose: Partial<Pose>): void {
  const changed = Object.entries(pose).some(([field, value]) => target[field as PoseField] !== value);
  if (!changed) return;
  Object.assign(target, pose);
  target.updateAllDrawableProperties();
}
