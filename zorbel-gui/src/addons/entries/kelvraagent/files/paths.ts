/*
 * Turns the names of targets and costumes into the virtual paths under which their texts are
 * found. Each target gets one canonical script path, and costume paths are built on it, so a
 * sprite's number carries over to its costumes. The alias functions list other spellings for the
 * same thing and leave out the canonical one.
 */
import type { Target } from "#runtime/model/target.ts";

/**
 * Trimming hyphens comes last, so a name made only of forbidden signs ends up empty and takes the
 * fallback. "My: Cat?" becomes "My--Cat", as the two passes do not merge their hyphens.
 */
export const safePathSegment = (value: unknown, fallback: string): string =>
  String(value ?? "")
    .replace(/[\\/:*?"<>|#]+/g, "-")
    .replace(/\s+/g, "-")
    .replace(/^-+|-+$/g, "") || fallback;

export function normalizeVirtualPath(path: unknown): string {
  const text = String(path ?? "")
    .replaceAll("\\", "/")
    .trim();
  return text.startsWith("/") ? text : `/${text}`;
}

export const _getTargetName = (target: Target): string => target.getName() || target.id;

const segmentOf = (target: Target): string => safePathSegment(_getTargetName(target), "sprite");

/** The path of each target's script file. Sprites whose names make the same path are numbered. */
export function _getVirtualPathMapForTargets(targets: readonly Target[]): Map<string, string> {
  // All names are counted before any path is made, so that the first of two equal sprites is
  // numbered too.
  const counts = new Map<string, { all: number; seen: number }>();
  for (const target of targets) {
    if (target.isStage) continue;
    const count = counts.get(segmentOf(target)) ?? { all: 0, seen: 0 };
    count.all++;
    counts.set(segmentOf(target), count);
  }
  return new Map(
    targets.map((target) => {
      if (target.isStage) return [target.id, "/stage.js"];
      const count = counts.get(segmentOf(target))!;
      if (count.all === 1) return [target.id, `/sprites/${segmentOf(target)}.js`];
      // Another sprite may bear the numbered name itself.
      while (counts.has(`${segmentOf(target)}.${++count.seen}`));
      // The number is kept between sprites: Cat, Cat and Cat.1 become Cat.2, Cat.3 and Cat.1.
      return [target.id, `/sprites/${segmentOf(target)}.${count.seen}.js`];
    }),
  );
}

const idsOf = ({ id, originalTargetId }: Target): string[] =>
  [...new Set([id, originalTargetId])].map((each) => safePathSegment(each, "target"));

const others = (paths: string[], canonical: string): string[] =>
  [...new Set(paths)].filter((path) => path !== canonical);

export function _getVirtualPathAliasesForTarget(target: Target, canonical: string): string[] {
  if (target.isStage) return [];
  const paths = idsOf(target).map((id) => `/sprites/${segmentOf(target)}.${id}.js`);
  return others(paths, canonical);
}

export interface CostumePlace {
  target: Target;
  /** Path of the target's script file. */
  owner: string;
  name: string;
  /**
   * Counts from 0; paths show it plus 1.
   */
  index: number;
  virtualId: string;
}

const costumeSegment = ({ index, name }: CostumePlace): string => safePathSegment(name, `costume-${index + 1}`);

/**
 * An owner of /sprites/Cat.2.js puts its costumes under /sprites/Cat.2/costumes/.
 */
export const costumePath = (place: CostumePlace): string =>
  `${place.owner.replace(/\.js$/, "")}/costumes/${place.virtualId}-${costumeSegment(place)}.svg`;

export function costumeAliases(place: CostumePlace): string[] {
  const { target, index } = place;
  const segment = costumeSegment(place);
  // This leaves out the sprite's number, so costumes of two sprites named Cat can share an alias.
  const base = target.isStage ? "/stage" : `/sprites/${segmentOf(target)}`;
  const owner = safePathSegment(_getTargetName(target), target.isStage ? "stage" : "sprite");
  return others(
    [
      `${base}/costumes/${segment}.svg`,
      `${base}/costumes/${index + 1}-${segment}.svg`,
      ...idsOf(target).map((id) => `/sprites/${owner}.${id}/costumes/${index + 1}-${segment}.svg`),
    ],
    costumePath(place),
  );
}
