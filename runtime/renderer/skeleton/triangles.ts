/*
 * Gathers the triangles of meshes, bones and outlines in shared buffers, and hands them to `paint`
 * in as few portions as it can. Whoever adds something first calls `#use`, then `#makeRoom`, and
 * only then reads `corners` as its first index, since both may flush and start again at 0. A
 * portion ends when the page or blend mode changes or the corners run out. After the last drawing
 * the rest stays in the buffers until a subclass calls `flush`.
 */
import type { AtlasPage } from "./atlas.ts";
import { clip, triangulate } from "./clipping.ts";
import type { BlendMode, MeshAttachment, Rgba, SlotData } from "./data.ts";
import type { Rectangle, Skeleton, Slot } from "./skeleton.ts";

/** Words for each corner: place, point on the page, two colours. */
export const STRIDE = 6;
/** Indices are 16 bits wide. */
const MOST_CORNERS = 65535;

const BLUE: Rgba = [0, 0, 1, 1];
const RED: Rgba = [1, 0, 0, 1];

/**
 * Multiplies both colours and the opacity into one word with red in the lowest byte. The alpha of
 * the first colour is not used, so callers work it into the opacity. Full red gives 0xff0000ff;
 * without `>>> 0` the shifted alpha would make such a number negative.
 */
const packColor = ([red, green, blue]: Rgba, [r, g, b, alpha]: Rgba, opacity: number): number => {
  const byte = (value: number) => Math.round(Math.min(Math.max(value, 0), 1) * 255);
  const part = (one: number, other: number) => byte(one * other * opacity);
  return (part(red, r) | (part(green, g) << 8) | (part(blue, b) << 16) | (byte(opacity * alpha) << 24)) >>> 0;
};

/** Turns skeletons into triangles, and has them painted as long as they need one page and blend mode. */
export abstract class TriangleCollector {
  /** `STRIDE` words for each corner. */
  protected floats = new Float32Array(1024 * STRIDE);
  /**
   * The same memory as `floats`, so that packed colours can stand between numbers. It must be made
   * anew whenever `floats` is.
   */
  protected words = new Uint32Array(this.floats.buffer);
  protected corners = 0;
  protected indices = new Uint16Array(4096);
  protected indexCount = 0;
  #page: AtlasPage | null = null;
  #blend: BlendMode = "normal";
  /** One white point, for lines. */
  #white: AtlasPage = {
    name: "",
    isPremultiplied: true,
    width: 1,
    height: 1,
    image: null,
    texture: null,
    hasSmallerVersions: false,
  };
  /** While a slot cuts others: the triangles within which they show, and the last one cut. */
  #clip: { triangles: number[][]; end: SlotData | null } | null = null;

  /** Paints what was collected. */
  protected abstract paint(page: AtlasPage, blend: BlendMode): void;

  protected flush(): void {
    // There are indices only after `#use` has set a page, so the page cannot be null here.
    if (this.indexCount > 0) this.paint(this.#page!, this.#blend);
    this.corners = 0;
    this.indexCount = 0;
  }

  drawSkeleton(skeleton: Skeleton): void {
    for (const slot of skeleton.drawOrder) {
      const { attachment } = slot;
      if (attachment?.type === "clipping") {
        const { corners } = attachment;
        const triangles = triangulate(skeleton.placeCorners(slot, corners), corners.count);
        // From here on the slots that follow are cut, and a further clipping attachment replaces
        // this one.
        this.#clip = { triangles, end: attachment.end };
      } else if (attachment?.type === "mesh" && slot.color[3] * attachment.color[3] > 0) {
        this.#drawMesh(skeleton, slot, attachment);
      }
      // Checked after drawing, so the last slot is still cut itself. With an `end` of null this
      // never matches, and the cutting goes on to the end of the skeleton.
      if (this.#clip?.end === slot.data) this.#clip = null;
    }
    this.#clip = null;
  }

  #drawMesh(skeleton: Skeleton, slot: Slot, mesh: MeshAttachment): void {
    const { blend, dark } = slot.data;
    const opacity = slot.color[3] * mesh.color[3];
    // The mesh's alpha is already part of the opacity, so 1 takes its place here. Two alphas of
    // 0.5 give an opacity of 0.25 and an alpha byte of 64.
    const light = packColor(slot.color, [...mesh.color.slice(0, 3), 1] as Rgba, opacity);
    const black = dark ? packColor(dark, [1, 1, 1, 1], opacity) : 0;
    const places = skeleton.placeCorners(slot, mesh.corners);
    const { points, triangles } = mesh;
    this.#use(mesh.page, blend);
    if (!this.#clip) {
      this.#makeRoom(mesh.corners.count, triangles.length);
      // Read after `#makeRoom`, which may have emptied the buffers.
      const first = this.corners;
      for (let i = 0; i < mesh.corners.count * 2; i += 2)
        this.#addCorner(places[i]!, places[i + 1]!, points[i]!, points[i + 1]!, light, black);
      // The mesh counts its corners from 0, the buffer goes on from earlier meshes.
      for (const corner of triangles) this.indices[this.indexCount++] = first + corner;
      return;
    }
    for (let i = 0; i < triangles.length; i += 3) {
      // Each corner becomes four numbers, place and point on the page together, the form that
      // `#addPolygon` reads after the cutting.
      const whole = [...triangles.subarray(i, i + 3)].flatMap((corner) => {
        const at = corner * 2;
        return [places[at]!, places[at + 1]!, points[at]!, points[at + 1]!];
      });
      // A triangle that reaches over several clipping triangles is added in several pieces.
      for (const triangle of this.#clip.triangles) this.#addPolygon(clip(whole, triangle), light, black);
    }
  }

  /**
   * Splits a polygon into a fan around its first corner, which fits convex ones: five corners make
   * three triangles and nine indices. Fewer than three corners enclose nothing and are left out.
   */
  #addPolygon(polygon: readonly number[], light: number, dark: number): void {
    const count = polygon.length / 4;
    if (count < 3) return;
    this.#makeRoom(count, (count - 2) * 3);
    const first = this.corners;
    for (let i = 0; i < polygon.length; i += 4)
      this.#addCorner(polygon[i]!, polygon[i + 1]!, polygon[i + 2]!, polygon[i + 3]!, light, dark);
    for (let i = 2; i < count; i++) {
      this.indices[this.indexCount++] = first;
      this.indices[this.indexCount++] = first + i - 1;
      this.indices[this.indexCount++] = first + i;
    }
  }

  #addCorner(x: number, y: number, u: number, v: number, light: number, dark: number): void {
    const at = this.corners++ * STRIDE;
    this.floats[at] = x;
    this.floats[at + 1] = y;
    this.floats[at + 2] = u;
    this.floats[at + 3] = v;
    this.words[at + 4] = light;
    this.words[at + 5] = dark;
  }

  /**
   * Must run before corners are added, as `#addCorner` does not check the length. Buffers grow to
   * twice what is needed and keep their content: 1000 corners and 100 more need 6600 words, more
   * than the first 6144, so 13200 are made.
   */
  #makeRoom(corners: number, indices: number): void {
    if (this.corners + corners > MOST_CORNERS) this.flush();
    if ((this.corners + corners) * STRIDE > this.floats.length) {
      const old = this.floats;
      this.floats = new Float32Array((this.corners + corners) * 2 * STRIDE);
      this.floats.set(old);
      this.words = new Uint32Array(this.floats.buffer);
    }
    if (this.indexCount + indices > this.indices.length) {
      const old = this.indices;
      this.indices = new Uint16Array((this.indexCount + indices) * 2);
      this.indices.set(old);
    }
  }

  /** The bones as lines. */
  drawBones({ bones }: Skeleton): void {
    for (const { a, c, worldX, worldY, data } of bones)
      this.#drawLine(worldX, worldY, worldX + a * data.length, worldY + c * data.length, RED);
  }

  drawOutline({ x, y, width, height }: Rectangle, color: Rgba = BLUE): void {
    this.#drawLine(x, y, x + width, y, color);
    this.#drawLine(x + width, y, x + width, y + height, color);
    this.#drawLine(x + width, y + height, x, y + height, color);
    this.#drawLine(x, y + height, x, y, color);
  }

  #drawLine(fromX: number, fromY: number, toX: number, toY: number, color: Rgba): void {
    // A line without length would divide 0 by 0; with 1 instead it becomes a quad without area.
    const length = Math.hypot(toX - fromX, toY - fromY) || 1;
    // Half a unit across the line, to be added on one side and taken off on the other. From (0, 0)
    // to (10, 0) this is (0, 0.5), so the line is one unit thick.
    const [x, y] = [(fromY - toY) / length / 2, (toX - fromX) / length / 2];
    this.#use(this.#white, "normal");
    const corners = [
      fromX + x,
      fromY + y,
      0,
      0,
      fromX - x,
      fromY - y,
      0,
      0,
      toX - x,
      toY - y,
      0,
      0,
      toX + x,
      toY + y,
      0,
      0,
    ];
    this.#addPolygon(corners, packColor(color, [1, 1, 1, 1], color[3]), 0);
  }

  #use(page: AtlasPage, blend: BlendMode): void {
    if (page === this.#page && blend === this.#blend) return;
    // What was collected belongs to the old page and blend mode, so it is painted before they are
    // replaced.
    this.flush();
    this.#page = page;
    this.#blend = blend;
  }
}
