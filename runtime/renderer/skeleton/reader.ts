import { readAnimation } from "./animation-reader.ts";
import { type Atlas, type AtlasRegion, pointOnPage } from "./atlas.ts";
import type { Attachment, BoneData, Corners, IkData, MeshAttachment, SkinData, SlotData } from "./data.ts";
import { BLEND_MODES, INHERITANCES, POSITION_MODES, ROTATE_MODES, SkeletonData, SPACING_MODES } from "./data.ts";
import type { AttachmentFile, SkeletonFile } from "./file.ts";
import { unifyOlder } from "./older.ts";
import { colorOf, found, noteLeftOut, transformMixOf, wordOf } from "./reading.ts";

/** The versions of the format that are read, by their first number. */
const VERSIONS = ["3", "4"];

function readBones(file: SkeletonFile, data: SkeletonData): void {
  for (const [index, bone] of file.bones.entries()) {
    const { rotation = 0, x = 0, y = 0, scaleX = 1, scaleY = 1, shearX = 0, shearY = 0, length = 0 } = bone;
    const parent: BoneData | null = bone.parent ? found(data.findBone(bone.parent), "bone", bone.parent) : null;
    const inherit = wordOf(INHERITANCES, bone.inherit ?? bone.transform, "inheritance");
    data.bones.push({
      ...{ index, name: bone.name, parent, length, inherit },
      ...{ rotation, x, y, scaleX, scaleY, shearX, shearY },
    });
  }
}

function readSlots(file: SkeletonFile, data: SkeletonData): void {
  for (const [index, slot] of (file.slots ?? []).entries()) {
    data.slots.push({
      index,
      name: slot.name,
      bone: found(data.findBone(slot.bone), "bone", slot.bone),
      attachment: slot.attachment ?? null,
      color: colorOf(slot.color),
      dark: slot.dark ? colorOf(slot.dark) : null,
      blend: wordOf(BLEND_MODES, slot.blend, "blend mode"),
    });
  }
}

function readConstraints(file: SkeletonFile, data: SkeletonData): void {
  const bone = (name: string) => found(data.findBone(name), "bone", name);
  for (const [index, each] of (file.ik ?? []).entries()) {
    const { name, order = index, mix = 1, bendPositive = true, stretch = false, compress = false } = each;
    const bones = each.bones.map(bone);
    const ik: IkData = { name, order, mix, bendPositive, stretch, compress, bones, target: bone(each.target) };
    data.ik.push(ik);
  }
  for (const [index, each] of (file.transform ?? []).entries()) {
    const { name, order = index, local: isLocal = false, relative: isRelative = false } = each;
    const { rotation = 0, x = 0, y = 0, scaleX = 0, scaleY = 0, shearY = 0 } = each;
    data.transforms.push({
      ...{ name, order, isLocal, isRelative },
      bones: each.bones.map(bone),
      target: bone(each.target),
      mix: transformMixOf(each),
      offset: { rotation, x, y, scaleX, scaleY, shearY },
    });
  }
  for (const [index, each] of (file.path ?? []).entries()) {
    const { name, order = index, rotation = 0, position = 0, spacing = 0 } = each;
    const { rotation: mixRotate, x: mixX, y: mixY } = transformMixOf(each);
    data.paths.push({
      ...{ name, order, rotation },
      bones: each.bones.map(bone),
      target: found(data.findSlot(each.target), "slot", each.target),
      positionMode: wordOf(POSITION_MODES, each.positionMode, "position mode"),
      spacingMode: wordOf(SPACING_MODES, each.spacingMode, "spacing mode"),
      rotateMode: wordOf(ROTATE_MODES, each.rotateMode, "rotate mode"),
      pose: { position, spacing, mixRotate, mixX, mixY },
    });
  }
  if (file.physics?.length) noteLeftOut("physics constraints");
}

/** `flat` has more than x and y for each corner where corners hang on several bones. */
function readCorners(name: string, flat: readonly number[], count: number, { bones: all }: SkeletonData): Corners {
  if (flat.length === count * 2) return { bones: null, places: Float32Array.from(flat), count };
  const bones: number[] = [];
  const places: number[] = [];
  let corners = 0;
  for (let at = 0; at < flat.length; ) {
    const bonesOfCorner = flat[at++]!;
    corners++;
    bones.push(bonesOfCorner);
    for (let i = 0; i < bonesOfCorner; i++, at += 4) {
      if (!all[flat[at]!] || at + 4 > flat.length) throw wrongCorners(name);
      bones.push(flat[at]!);
      places.push(flat[at + 1]!, flat[at + 2]!, flat[at + 3]!);
    }
  }
  if (corners !== count) throw wrongCorners(name);
  return { bones: Uint16Array.from(bones), places: Float32Array.from(places), count };
}

const wrongCorners = (name: string) => new Error(`the corners of "${name}" are wrong`);

class AttachmentReader {
  /** Meshes that are those of others, with pictures of their own. */
  #linked: { mesh: MeshAttachment; file: AttachmentFile; slot: SlotData; region: AtlasRegion }[] = [];

  constructor(
    readonly data: SkeletonData,
    readonly atlas: Atlas,
  ) {}

  read(name: string, file: AttachmentFile, slot: SlotData): Attachment | null {
    switch (file.type ?? "region") {
      case "region":
        return this.#readRegion(name, file);
      case "mesh":
      case "linkedmesh":
        return this.#readMesh(name, file, slot);
      case "clipping": {
        const end = file.end ? this.data.findSlot(file.end) : null;
        return { type: "clipping", name, corners: this.#corners(name, file), end };
      }
      case "path":
        return { type: "path", name, corners: this.#corners(name, file), isClosed: file.closed ?? false };
      default:
        return null;
    }
  }

  #corners(name: string, { vertices = [], vertexCount = vertices.length / 2 }: AttachmentFile): Corners {
    return readCorners(name, vertices, vertexCount, this.data);
  }

  #region(name: string, file: AttachmentFile): AtlasRegion {
    let path = file.path ?? file.name ?? name;
    if (file.sequence) {
      noteLeftOut("series of pictures");
      const { start = 1, setup = 0, digits = 0 } = file.sequence;
      path += String(start + setup).padStart(digits, "0");
    }
    return found(this.atlas.regions.get(path), "picture", path);
  }

  /** A rectangle that leaves out the empty edges which its region has lost. */
  #readRegion(name: string, file: AttachmentFile): MeshAttachment {
    const region = this.#region(name, file);
    const { left, bottom, width, height, originalWidth, originalHeight } = region;
    const { x = 0, y = 0, rotation = 0, scaleX = 1, scaleY = 1 } = file;
    const [cos, sin] = [Math.cos((rotation * Math.PI) / 180), Math.sin((rotation * Math.PI) / 180)];
    const [fromU, toU] = [left / originalWidth, (left + width) / originalWidth];
    const [fromV, toV] = [1 - (bottom + height) / originalHeight, 1 - bottom / originalHeight];
    const corners = [
      [fromU, fromV],
      [toU, fromV],
      [toU, toV],
      [fromU, toV],
    ] as const;
    const places = corners.flatMap(([u, v]) => {
      const across = (u - 0.5) * (file.width ?? originalWidth) * scaleX;
      const up = (0.5 - v) * (file.height ?? originalHeight) * scaleY;
      return [x + across * cos - up * sin, y + across * sin + up * cos];
    });
    return {
      type: "mesh",
      name,
      corners: { bones: null, places: Float32Array.from(places), count: 4 },
      page: region.page,
      points: Float32Array.from(corners.flatMap(([u, v]) => pointOnPage(region, u, v))),
      triangles: Uint16Array.of(0, 1, 2, 2, 3, 0),
      color: colorOf(file.color),
      deformedAs: null,
    };
  }

  #readMesh(name: string, file: AttachmentFile, slot: SlotData): MeshAttachment {
    const region = this.#region(name, file);
    const { uvs = [], vertices = [], triangles = [] } = file;
    const count = uvs.length / 2;
    if (triangles.some((corner) => !(corner < count))) throw wrongCorners(name);
    const mesh: MeshAttachment = {
      type: "mesh",
      name,
      corners: readCorners(name, vertices, count, this.data),
      page: region.page,
      points: this.#points(region, uvs),
      triangles: Uint16Array.from(triangles),
      color: colorOf(file.color),
      deformedAs: null,
    };
    if (file.parent) this.#linked.push({ mesh, file, slot, region });
    return mesh;
  }

  #points(region: AtlasRegion, uvs: readonly number[]): Float32Array {
    const points = new Float32Array(uvs.length);
    for (let i = 0; i < uvs.length; i += 2) points.set(pointOnPage(region, uvs[i]!, uvs[i + 1]!), i);
    return points;
  }

  /** When all skins are read. */
  link(file: SkeletonFile): void {
    const skins = skinsOf(file);
    for (const { mesh, file: linked, slot, region } of this.#linked) {
      const skinName = linked.skin ?? "default";
      const slotData = linked.slot ? found(this.data.findSlot(linked.slot), "slot", linked.slot) : slot;
      const source = this.data.findSkin(skinName)?.attachments.get(slotData)?.get(linked.parent!);
      if (source?.type !== "mesh") throw new Error(`the skeleton has no mesh "${linked.parent}"`);
      const original = skins.find(([name]) => name === skinName)?.[1]?.[slotData.name]?.[linked.parent!];
      mesh.corners = source.corners;
      mesh.triangles = source.triangles;
      mesh.points = this.#points(region, original?.uvs ?? []);
      if (linked.timelines ?? linked.deform ?? true) mesh.deformedAs = source;
    }
  }
}

/** Name and attachments of each skin, in the newer and the older form. */
const skinsOf = ({ skins }: SkeletonFile) =>
  Array.isArray(skins)
    ? skins.map(({ name, attachments }) => [name, attachments ?? {}] as const)
    : Object.entries(skins ?? {});

function readSkins(file: SkeletonFile, data: SkeletonData, atlas: Atlas): void {
  const reader = new AttachmentReader(data, atlas);
  for (const [name, slots] of skinsOf(file)) {
    const skin: SkinData = { name, attachments: new Map() };
    data.skins.push(skin);
    for (const [slotName, attachments] of Object.entries(slots)) {
      const slot = found(data.findSlot(slotName), "slot", slotName);
      const read = new Map<string, Attachment>();
      skin.attachments.set(slot, read);
      for (const [attachmentName, attachment] of Object.entries(attachments)) {
        const result = reader.read(attachmentName, attachment, slot);
        if (result) read.set(attachmentName, result);
      }
    }
  }
  reader.link(file);
}

/** Reads what a file says of one skeleton; throws where it cannot be shown. */
export function readSkeleton(file: SkeletonFile, atlas: Atlas): SkeletonData {
  const version = file.skeleton?.spine && String(file.skeleton.spine);
  if (version && !VERSIONS.includes(version.split(".")[0]!)) throw new Error(`version ${version} is unknown`);
  const data = new SkeletonData();
  readBones(file, data);
  readSlots(file, data);
  readConstraints(file, data);
  readSkins(file, data, atlas);
  for (const [name, { int = 0, float = 0, string = "" }] of Object.entries(file.events ?? {}))
    data.events.push({ name, int, float, string });
  const animations = version?.startsWith("3.") ? unifyOlder(file.animations) : file.animations;
  for (const [name, animation] of Object.entries(animations ?? {}))
    data.animations.push(readAnimation(name, animation, data));
  return data;
}
