import { isRecord, type More, type StoredProject } from "#runtime/serialise/stored.ts";

/** Files that the project names and the archive lacks: name there -> name at the asset service. */
export type Missing = Map<string, string>;

/** Current projects name each file by its content. */
export function missingAssets({ customFonts = [], targets }: StoredProject, has: (name: string) => boolean): Missing {
  const records = targets.flatMap(({ costumes = [], sounds = [] }) => [...costumes, ...sounds]);
  const names = records.map(({ assetId, dataFormat, md5ext }) => md5ext || `${assetId}.${dataFormat}`);
  const fonts = customFonts.flatMap(({ md5ext, system }) => (md5ext && !system ? [md5ext] : []));
  return new Map([...names, ...fonts].filter((name) => !has(name)).map((name) => [name, name]));
}

const extensionOf = (md5: unknown): string => String(md5 ?? "").split(".")[1] ?? "png";

/** One place of an old record that names a file: by its content, and by the number under which it lies in the archive. */
interface Place {
  record: More;
  idKey: string;
  md5: string;
  isSound: boolean;
}

function placesOf(project: More): Place[] {
  const children = (Array.isArray(project.children) ? project.children : []).filter(isRecord);
  const owners = [project, ...children.filter((child) => !("listName" in child) && !("target" in child))];
  const listOf = (owner: More, name: string) => (Array.isArray(owner[name]) ? owner[name].filter(isRecord) : []);
  const place = (record: More, idKey: string, md5Key: string, isSound = false): Place[] =>
    record[md5Key] ? [{ record, idKey, md5: String(record[md5Key]), isSound }] : [];
  return owners.flatMap((owner) => [
    ...listOf(owner, "costumes").flatMap((costume) => [
      ...place(costume, "baseLayerID", "baseLayerMD5"),
      ...place(costume, "textLayerID", "textLayerMD5"),
    ]),
    ...listOf(owner, "sounds").flatMap((sound) => place(sound, "soundID", "md5", true)),
  ]);
}

/** Old projects number their files. Those that are missing get free numbers, which are written into the records. */
export function numberMissingAssets(project: More, has: (name: string) => boolean): Missing {
  const places = placesOf(project);
  const numbers = new Map<string, number>();
  const next = { image: 0, sound: 0 };
  for (const { idKey, isSound, md5, record } of places) {
    const id = Number(record[idKey] ?? -1);
    if (!(id >= 0) || !has(`${id}.${extensionOf(md5)}`)) continue;
    numbers.set(md5, id);
    const kind = isSound ? "sound" : "image";
    next[kind] = Math.max(next[kind], id + 1);
  }
  const missing: Missing = new Map();
  for (const { idKey, isSound, md5, record } of places) {
    let id = numbers.get(md5);
    if (id === undefined) {
      id = next[isSound ? "sound" : "image"]++;
      numbers.set(md5, id);
      missing.set(`${id}.${extensionOf(md5)}`, md5);
    }
    record[idKey] = id;
  }
  return missing;
}
