import { buildProgram, type GL } from "../gl/shaders.ts";
import { addSmallerVersions, createTexture } from "../gl/surface.ts";
import type { AtlasPage } from "./atlas.ts";
import { clip, triangulate } from "./clipping.ts";
import type { BlendMode, MeshAttachment, Rgba, SlotData } from "./data.ts";
import type { Rectangle, Skeleton, Slot } from "./skeleton.ts";

const ATTRIBUTES = ["position", "point", "light", "dark"];

/** Colours come multiplied by their opacity. `dark` is what black parts become. */
const shaders: [string, string] = [
  `
attribute vec2 position;
attribute vec2 point;
attribute vec4 light;
attribute vec4 dark;
uniform vec4 view;
varying vec2 at;
varying vec4 lightColor;
varying vec4 darkColor;
void main() {
  gl_Position = vec4(position * view.xy + view.zw, 0.0, 1.0);
  at = point;
  lightColor = light;
  darkColor = dark;
}`,
  `
precision mediump float;
varying vec2 at;
varying vec4 lightColor;
varying vec4 darkColor;
uniform sampler2D picture;
void main() {
  vec4 color = texture2D(picture, at, -0.5);
  gl_FragColor = vec4(color.rgb * lightColor.rgb + (color.a - color.rgb) * darkColor.rgb, color.a * lightColor.a);
}`,
];

/** Words for each corner: place, point on the page, two colours. */
const STRIDE = 6;
/** Indices are 16 bits wide. */
const MOST_CORNERS = 65535;

const BLUE: Rgba = [0, 0, 1, 1];
const RED: Rgba = [1, 0, 0, 1];

const packColor = ([red, green, blue]: Rgba, [r, g, b, alpha]: Rgba, opacity: number): number => {
  const byte = (value: number) => Math.round(Math.min(Math.max(value, 0), 1) * 255);
  const part = (one: number, other: number) => byte(one * other * opacity);
  return (part(red, r) | (part(green, g) << 8) | (part(blue, b) << 16) | (byte(opacity * alpha) << 24)) >>> 0;
};

/** Which part of the skeletons' world is painted. A negative height turns the picture over. */
export interface Camera {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Paints skeletons with as few calls as their pages and blend modes allow. */
export class SkeletonPainter {
  readonly camera: Camera = { x: 0, y: 0, width: 1, height: 1 };
  /** Triangles since the last picture began. */
  triangles = 0;
  #program: WebGLProgram | null = null;
  #view: WebGLUniformLocation | null = null;
  #cornerBuffer: WebGLBuffer | null = null;
  #indexBuffer: WebGLBuffer | null = null;
  #floats = new Float32Array(1024 * STRIDE);
  #words = new Uint32Array(this.#floats.buffer);
  #corners = 0;
  #indices = new Uint16Array(4096);
  #indexCount = 0;
  #page: AtlasPage | null = null;
  #blend: BlendMode = "normal";
  /** Pictures that are shown smaller than half need smaller versions, lest they flicker. Those take longer to paint. */
  #isReduced = false;
  /** Pages whose textures are on the card. */
  #pages = new Set<AtlasPage>();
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

  constructor(readonly gl: GL) {}

  begin(): void {
    const { gl, camera } = this;
    if (!this.#program) {
      this.#program = buildProgram(gl, shaders, ATTRIBUTES);
      this.#view = gl.getUniformLocation(this.#program, "view");
      this.#cornerBuffer = gl.createBuffer();
      this.#indexBuffer = gl.createBuffer();
    }
    // biome-ignore lint/correctness/useHookAtTopLevel: this belongs to WebGL
    gl.useProgram(this.#program);
    const [scaleX, scaleY] = [2 / camera.width, 2 / camera.height];
    gl.uniform4f(this.#view, scaleX, scaleY, -camera.x * scaleX, -camera.y * scaleY);
    gl.activeTexture(gl.TEXTURE0);
    gl.enable(gl.BLEND);
    gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, this.#indexBuffer);
    gl.bindBuffer(gl.ARRAY_BUFFER, this.#cornerBuffer);
    for (let attribute = 0; attribute < 4; attribute++) gl.enableVertexAttribArray(attribute);
    const stride = STRIDE * 4;
    gl.vertexAttribPointer(0, 2, gl.FLOAT, false, stride, 0);
    gl.vertexAttribPointer(1, 2, gl.FLOAT, false, stride, 8);
    gl.vertexAttribPointer(2, 4, gl.UNSIGNED_BYTE, true, stride, 16);
    gl.vertexAttribPointer(3, 4, gl.UNSIGNED_BYTE, true, stride, 20);
  }

  end(): void {
    this.#flush();
  }

  /** `density`: pixels that a unit of the skeletons' world has on the screen. */
  drawSkeleton(skeleton: Skeleton, density: number): void {
    this.#isReduced = Math.max(Math.abs(skeleton.scaleX), Math.abs(skeleton.scaleY)) * density < 0.5;
    for (const slot of skeleton.drawOrder) {
      const { attachment } = slot;
      if (attachment?.type === "clipping") {
        const { corners } = attachment;
        const triangles = triangulate(skeleton.placeCorners(slot, corners), corners.count);
        this.#clip = { triangles, end: attachment.end };
      } else if (attachment && slot.color[3] * attachment.color[3] > 0) {
        this.#drawMesh(skeleton, slot, attachment);
      }
      if (this.#clip?.end === slot.data) this.#clip = null;
    }
    this.#clip = null;
  }

  #drawMesh(skeleton: Skeleton, slot: Slot, mesh: MeshAttachment): void {
    const { blend, dark } = slot.data;
    const opacity = slot.color[3] * mesh.color[3];
    const light = packColor(slot.color, [...mesh.color.slice(0, 3), 1] as Rgba, opacity);
    const black = dark ? packColor(dark, [1, 1, 1, 1], opacity) : 0;
    const places = skeleton.placeCorners(slot, mesh.corners);
    const { points, triangles } = mesh;
    this.#use(mesh.page, blend);
    if (!this.#clip) {
      this.#makeRoom(mesh.corners.count, triangles.length);
      const first = this.#corners;
      for (let i = 0; i < mesh.corners.count * 2; i += 2)
        this.#addCorner(places[i]!, places[i + 1]!, points[i]!, points[i + 1]!, light, black);
      for (const corner of triangles) this.#indices[this.#indexCount++] = first + corner;
      return;
    }
    for (let i = 0; i < triangles.length; i += 3) {
      const whole = [...triangles.subarray(i, i + 3)].flatMap((corner) => {
        const at = corner * 2;
        return [places[at]!, places[at + 1]!, points[at]!, points[at + 1]!];
      });
      for (const triangle of this.#clip.triangles) this.#addPolygon(clip(whole, triangle), light, black);
    }
  }

  #addPolygon(polygon: readonly number[], light: number, dark: number): void {
    const count = polygon.length / 4;
    if (count < 3) return;
    this.#makeRoom(count, (count - 2) * 3);
    const first = this.#corners;
    for (let i = 0; i < polygon.length; i += 4)
      this.#addCorner(polygon[i]!, polygon[i + 1]!, polygon[i + 2]!, polygon[i + 3]!, light, dark);
    for (let i = 2; i < count; i++) {
      this.#indices[this.#indexCount++] = first;
      this.#indices[this.#indexCount++] = first + i - 1;
      this.#indices[this.#indexCount++] = first + i;
    }
  }

  #addCorner(x: number, y: number, u: number, v: number, light: number, dark: number): void {
    const at = this.#corners++ * STRIDE;
    this.#floats[at] = x;
    this.#floats[at + 1] = y;
    this.#floats[at + 2] = u;
    this.#floats[at + 3] = v;
    this.#words[at + 4] = light;
    this.#words[at + 5] = dark;
  }

  #makeRoom(corners: number, indices: number): void {
    if (this.#corners + corners > MOST_CORNERS) this.#flush();
    if ((this.#corners + corners) * STRIDE > this.#floats.length) {
      const old = this.#floats;
      this.#floats = new Float32Array((this.#corners + corners) * 2 * STRIDE);
      this.#floats.set(old);
      this.#words = new Uint32Array(this.#floats.buffer);
    }
    if (this.#indexCount + indices > this.#indices.length) {
      const old = this.#indices;
      this.#indices = new Uint16Array((this.#indexCount + indices) * 2);
      this.#indices.set(old);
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
    const length = Math.hypot(toX - fromX, toY - fromY) || 1;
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
    this.#flush();
    this.#page = page;
    this.#blend = blend;
  }

  #flush(): void {
    const { gl } = this;
    if (this.#indexCount > 0) {
      this.#bind(this.#page!);
      const [from, to] = {
        normal: [gl.ONE, gl.ONE_MINUS_SRC_ALPHA],
        additive: [gl.ONE, gl.ONE],
        multiply: [gl.DST_COLOR, gl.ONE_MINUS_SRC_ALPHA],
        screen: [gl.ONE, gl.ONE_MINUS_SRC_COLOR],
      }[this.#blend] as [number, number];
      gl.blendFuncSeparate(from, to, gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
      gl.bufferData(gl.ARRAY_BUFFER, this.#floats.subarray(0, this.#corners * STRIDE), gl.STREAM_DRAW);
      gl.bufferData(gl.ELEMENT_ARRAY_BUFFER, this.#indices.subarray(0, this.#indexCount), gl.STREAM_DRAW);
      gl.drawElements(gl.TRIANGLES, this.#indexCount, gl.UNSIGNED_SHORT, 0);
      this.triangles += this.#indexCount / 3;
    }
    this.#corners = 0;
    this.#indexCount = 0;
  }

  #bind(page: AtlasPage): void {
    const { gl } = this;
    gl.bindTexture(gl.TEXTURE_2D, page.texture ?? this.#upload(page));
    if (this.#isReduced && page.image && !page.hasSmallerVersions) {
      addSmallerVersions(gl);
      page.hasSmallerVersions = true;
    }
    if (!page.hasSmallerVersions) return;
    gl.texParameteri(
      gl.TEXTURE_2D,
      gl.TEXTURE_MIN_FILTER,
      this.#isReduced && "texStorage2D" in gl ? gl.LINEAR_MIPMAP_LINEAR : gl.LINEAR,
    );
  }

  #upload(page: AtlasPage): WebGLTexture {
    const { gl } = this;
    page.texture = createTexture(gl);
    page.hasSmallerVersions = false;
    this.#pages.add(page);
    if (page.image) {
      // It was decoded with its colours multiplied, or is so by itself.
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, page.image);
    } else {
      const white = new Uint8Array(4).fill(255);
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, 1, 1, 0, gl.RGBA, gl.UNSIGNED_BYTE, white);
    }
    return page.texture;
  }

  /** All that was on the card is made anew when it is needed. */
  contextLost(): void {
    this.#program = null;
    for (const page of this.#pages) page.texture = null;
    this.#pages.clear();
  }
}
