import type { GL } from "./shaders.ts";

export function createTexture(gl: GL, magnify: number = gl.LINEAR): WebGLTexture {
  const texture = gl.createTexture()!;
  gl.bindTexture(gl.TEXTURE_2D, texture);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, magnify);
  return texture;
}

/**
 * Gives the texture that was filled last smaller versions, for where it is shown smaller than it is: single pixels of it
 * would be left out there. Old machines cannot do that for every size.
 */
export function addSmallerVersions(gl: GL): void {
  if (!("texStorage2D" in gl)) return;
  gl.generateMipmap(gl.TEXTURE_2D);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR_MIPMAP_LINEAR);
}

/** A texture that can be painted on. Its first row is the top of the picture. */
export class Surface {
  readonly texture: WebGLTexture;
  readonly #framebuffer: WebGLFramebuffer;

  constructor(
    readonly gl: GL,
    readonly width: number,
    readonly height: number,
  ) {
    this.texture = createTexture(gl);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, width, height, 0, gl.RGBA, gl.UNSIGNED_BYTE, null);
    this.#framebuffer = gl.createFramebuffer()!;
    gl.bindFramebuffer(gl.FRAMEBUFFER, this.#framebuffer);
    gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, this.texture, 0);
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
  }

  /** Runs `paint` with this surface in place of the canvas. */
  with<T>(paint: () => T): T {
    const { gl } = this;
    gl.bindFramebuffer(gl.FRAMEBUFFER, this.#framebuffer);
    gl.viewport(0, 0, this.width, this.height);
    const result = paint();
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    return result;
  }

  clear(red = 0, green = 0, blue = 0, alpha = 0): void {
    this.with(() => {
      this.gl.clearColor(red, green, blue, alpha);
      this.gl.clear(this.gl.COLOR_BUFFER_BIT);
    });
  }

  /** RGBA, rows from the top, colours not multiplied by alpha. */
  read(x = 0, y = 0, width = this.width, height = this.height): Uint8ClampedArray<ArrayBuffer> {
    const { gl } = this;
    const data = new Uint8ClampedArray(width * height * 4);
    this.with(() => gl.readPixels(x, y, width, height, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(data.buffer)));
    for (let i = 0; i < data.length; i += 4) {
      const alpha = data[i + 3]!;
      if (alpha === 0 || alpha === 255) continue;
      const factor = 255 / alpha;
      data[i] = data[i]! * factor;
      data[i + 1] = data[i + 1]! * factor;
      data[i + 2] = data[i + 2]! * factor;
    }
    return data;
  }

  dispose(): void {
    this.gl.deleteFramebuffer(this.#framebuffer);
    this.gl.deleteTexture(this.texture);
  }
}
