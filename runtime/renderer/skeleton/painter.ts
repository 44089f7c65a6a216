import { buildProgram, type GL } from "../gl/shaders.ts";
import { addSmallerVersions, createTexture } from "../gl/surface.ts";
import type { AtlasPage } from "./atlas.ts";
import type { BlendMode } from "./data.ts";
import type { Skeleton } from "./skeleton.ts";
import { STRIDE, TriangleCollector } from "./triangles.ts";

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

/** Which part of the skeletons' world is painted. A negative height turns the picture over. */
export interface Camera {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Paints skeletons with as few calls as their pages and blend modes allow. */
export class SkeletonPainter extends TriangleCollector {
  readonly camera: Camera = { x: 0, y: 0, width: 1, height: 1 };
  /** Pixels that a unit of the skeletons' world has on the screen. */
  density = 1;
  /** Triangles since the last picture began. */
  triangles = 0;
  #program: WebGLProgram | null = null;
  #view: WebGLUniformLocation | null = null;
  #cornerBuffer: WebGLBuffer | null = null;
  #indexBuffer: WebGLBuffer | null = null;
  /** Pages whose textures are on the card. */
  #pages = new Set<AtlasPage>();
  /** Pictures that are shown smaller than half need smaller versions, lest they flicker. Those take longer to paint. */
  #isReduced = false;

  constructor(readonly gl: GL) {
    super();
  }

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
    this.flush();
  }

  override drawSkeleton(skeleton: Skeleton): void {
    this.#isReduced = Math.max(Math.abs(skeleton.scaleX), Math.abs(skeleton.scaleY)) * this.density < 0.5;
    super.drawSkeleton(skeleton);
  }

  protected override paint(page: AtlasPage, blend: BlendMode): void {
    const { gl } = this;
    this.#bind(page);
    const [from, to] = {
      normal: [gl.ONE, gl.ONE_MINUS_SRC_ALPHA],
      additive: [gl.ONE, gl.ONE],
      multiply: [gl.DST_COLOR, gl.ONE_MINUS_SRC_ALPHA],
      screen: [gl.ONE, gl.ONE_MINUS_SRC_COLOR],
    }[blend] as [number, number];
    gl.blendFuncSeparate(from, to, gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
    gl.bufferData(gl.ARRAY_BUFFER, this.floats.subarray(0, this.corners * STRIDE), gl.STREAM_DRAW);
    gl.bufferData(gl.ELEMENT_ARRAY_BUFFER, this.indices.subarray(0, this.indexCount), gl.STREAM_DRAW);
    gl.drawElements(gl.TRIANGLES, this.indexCount, gl.UNSIGNED_SHORT, 0);
    this.triangles += this.indexCount / 3;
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
