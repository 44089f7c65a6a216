import type { Drawable } from "../drawable.ts";
import { EFFECTS } from "../effects.ts";
import { buildProgram, type GL, SPRITE_ATTRIBUTES, spriteShaders } from "./shaders.ts";

/** Turns stage units into clip space: x * [0] + [2], y * [1] + [3]. */
export type View = readonly [number, number, number, number];

interface Run {
  /** Paints something else in between. */
  paint: ((view: View) => void) | null;
  effects: boolean;
  textures: WebGLTexture[];
  first: number;
  quads: number;
}

interface SpriteProgram {
  program: WebGLProgram;
  view: WebGLUniformLocation | null;
}

/** Indices are 16 bits wide, so one call draws at most this many quads. */
const QUADS_PER_CALL = 16384;
/** More textures make fewer draw calls, but every pixel has to choose among them. */
const MAX_UNITS = 8;
const PLAIN_FLOATS = 3;
const EFFECT_FLOATS = 10;
/** Beyond this many changes between plain and effect runs, everything goes through the effect program. */
const MAX_SWITCHES = 24;

/** Vertices that grow as needed: numbers and packed bytes in one buffer. */
class Vertices {
  floats!: Float32Array;
  words!: Uint32Array;
  quads = 0;
  buffer: WebGLBuffer | null = null;

  constructor(readonly stride: number) {
    this.grow(256);
  }

  grow(quads: number): void {
    const old = this.floats;
    this.floats = new Float32Array(quads * 4 * this.stride);
    if (old) this.floats.set(old);
    this.words = new Uint32Array(this.floats.buffer);
  }

  upload(gl: GL): void {
    if (this.quads === 0) return;
    gl.bindBuffer(gl.ARRAY_BUFFER, this.buffer);
    gl.bufferData(gl.ARRAY_BUFFER, this.floats.subarray(0, this.quads * 4 * this.stride), gl.DYNAMIC_DRAW);
  }
}

/**
 * Collects placed pictures and paints them in few draw calls: a run goes on until it would need more textures than the
 * machine has units. What was collected can be painted any number of times, into any view.
 */
export class SpriteBatch {
  #plain = new Vertices(PLAIN_FLOATS);
  #effects = new Vertices(EFFECT_FLOATS);
  #runs: Run[] = [];
  #runCount = 0;
  #switches = 0;
  #uploaded = false;
  #indices: WebGLBuffer | null = null;
  /** Quads for which there are indices. */
  #indexed = 0;
  #programs = new Map<number, SpriteProgram>();
  #maxUnits: number;

  constructor(readonly gl: GL) {
    this.#maxUnits = Math.min(MAX_UNITS, gl.getParameter(gl.MAX_TEXTURE_IMAGE_UNITS) || 8);
    this.restore();
  }

  /** How many pictures it holds. */
  get quads(): number {
    return this.#plain.quads + this.#effects.quads;
  }

  /** Makes the GL objects, at the start and after the context was lost. */
  restore(): void {
    const { gl } = this;
    this.#programs.clear();
    this.#plain.buffer = gl.createBuffer();
    this.#effects.buffer = gl.createBuffer();
    this.#indices = gl.createBuffer();
    this.#indexed = 0;
    this.clear();
  }

  /** Makes the bound indices serve so many quads. */
  #index(quads: number): void {
    const { gl } = this;
    this.#indexed = Math.min(QUADS_PER_CALL, Math.max(256, 2 * quads));
    const indices = new Uint16Array(this.#indexed * 6);
    for (let quad = 0, i = 0, vertex = 0; quad < this.#indexed; quad++, vertex += 4) {
      indices[i++] = vertex;
      indices[i++] = vertex + 1;
      indices[i++] = vertex + 2;
      indices[i++] = vertex + 2;
      indices[i++] = vertex + 1;
      indices[i++] = vertex + 3;
    }
    gl.bufferData(gl.ELEMENT_ARRAY_BUFFER, indices, gl.STATIC_DRAW);
  }

  clear(): void {
    this.#runCount = 0;
    this.#switches = 0;
    this.#plain.quads = 0;
    this.#effects.quads = 0;
    this.#uploaded = false;
  }

  /** Adds a drawable as placed now. */
  add(drawable: Drawable, texture: WebGLTexture): void {
    const { factors } = drawable;
    const hasEffects = (drawable.enabledEffects & ~EFFECTS.ghost.mask) !== 0 || this.#switches > MAX_SWITCHES;
    const vertices = hasEffects ? this.#effects : this.#plain;
    let run = this.#runs[this.#runCount - 1];
    if (this.#runCount === 0 || run!.paint || run!.effects !== hasEffects) {
      if (this.#runCount && !run!.paint) this.#switches++;
      run = this.#startRun(hasEffects, vertices.quads);
    }
    let unit = run!.textures.length - 1;
    while (unit >= 0 && run!.textures[unit] !== texture) unit--;
    if (run!.quads === QUADS_PER_CALL || (unit < 0 && run!.textures.length === this.#maxUnits)) {
      run = this.#startRun(hasEffects, vertices.quads);
      unit = -1;
    }
    if (unit < 0) unit = run!.textures.push(texture) - 1;
    run!.quads++;

    const place = vertices.quads++ * 4 * vertices.stride;
    if (place === vertices.floats.length) vertices.grow(vertices.quads * 2);
    const { floats, words, stride } = vertices;
    const { originX, originY, rightX, rightY, downX, downY } = drawable;
    const info = (unit << 16) | (Math.round(factors.ghost * 255) << 24);
    let at = place;
    floats[at] = originX;
    floats[at + 1] = originY;
    words[at + 2] = info;
    at += stride;
    floats[at] = originX + rightX;
    floats[at + 1] = originY + rightY;
    words[at + 2] = info | 1;
    at += stride;
    floats[at] = originX + downX;
    floats[at + 1] = originY + downY;
    words[at + 2] = info | 256;
    at += stride;
    floats[at] = originX + rightX + downX;
    floats[at + 1] = originY + rightY + downY;
    words[at + 2] = info | 257;
    if (!hasEffects) return;

    const size = drawable.skin!.size;
    at = place + 3;
    for (let corner = 0; corner < 4; corner++, at += stride) {
      floats[at] = factors.fisheye;
      floats[at + 1] = factors.whirl;
      floats[at + 2] = factors.pixelate && size[0] / factors.pixelate;
      floats[at + 3] = factors.pixelate && size[1] / factors.pixelate;
      floats[at + 4] = factors.color;
      floats[at + 5] = factors.brightness;
      floats[at + 6] = factors.mosaic;
    }
  }

  /** Adds what paints itself; it may leave the GL's state as it likes. */
  addPainter(paint: (view: View) => void): void {
    this.#startRun(false, 0).paint = paint;
  }

  #startRun(effects: boolean, first: number): Run {
    // Runs are kept for the next picture, so that a frame makes no garbage.
    const run = (this.#runs[this.#runCount] ??= { paint: null, effects, textures: [], first, quads: 0 });
    this.#runCount++;
    run.paint = null;
    run.effects = effects;
    run.textures.length = 0;
    run.first = first;
    run.quads = 0;
    return run;
  }

  /**
   * Has the driver get ready for a picture of so many textures, which takes it long, while they are still on their way:
   * it does that only when something is painted, be it nothing that can be seen.
   */
  prepare(textures: number, texture: WebGLTexture): void {
    this.clear();
    const run = this.#startRun(false, 0);
    for (let unit = 0; unit < Math.min(textures, this.#maxUnits); unit++) run.textures.push(texture);
    run.quads = 1;
    this.#plain.quads = 1;
    this.#plain.floats.fill(0, 0, 4 * PLAIN_FLOATS);
    this.paint([1, 1, 0, 0]);
    this.clear();
    // Drivers put off the work until more comes, unless something is to tell its end.
    const { gl } = this;
    const end = "fenceSync" in gl ? gl.fenceSync(gl.SYNC_GPU_COMMANDS_COMPLETE, 0) : null;
    gl.flush();
    if (end) (gl as WebGL2RenderingContext).deleteSync(end);
  }

  paint(view: View): void {
    const { gl } = this;
    if (!this.#uploaded) {
      this.#uploaded = true;
      this.#plain.upload(gl);
      this.#effects.upload(gl);
    }
    this.#begin();
    for (let i = 0; i < this.#runCount; i++) {
      const { paint, effects, textures, first, quads } = this.#runs[i]!;
      if (paint) {
        paint(view);
        this.#begin();
        continue;
      }
      if (quads > this.#indexed) this.#index(quads);
      let units = 1;
      while (units < textures.length) units *= 2;
      const { program, view: location } = this.#program(effects, units);
      // biome-ignore lint/correctness/useHookAtTopLevel: this belongs to WebGL
      gl.useProgram(program);
      gl.uniform4f(location, view[0], view[1], view[2], view[3]);
      // Every unit that the program knows is bound, lest a picture left there is the one being painted on.
      for (let unit = 0; unit < units; unit++) {
        gl.activeTexture(gl.TEXTURE0 + unit);
        gl.bindTexture(gl.TEXTURE_2D, textures[unit] ?? textures[0]!);
      }
      const vertices = effects ? this.#effects : this.#plain;
      const stride = vertices.stride * 4;
      const start = first * 4 * stride;
      gl.bindBuffer(gl.ARRAY_BUFFER, vertices.buffer);
      gl.vertexAttribPointer(0, 2, gl.FLOAT, false, stride, start);
      gl.vertexAttribPointer(1, 4, gl.UNSIGNED_BYTE, false, stride, start + 8);
      if (effects) {
        gl.enableVertexAttribArray(2);
        gl.enableVertexAttribArray(3);
        gl.vertexAttribPointer(2, 4, gl.FLOAT, false, stride, start + 12);
        gl.vertexAttribPointer(3, 3, gl.FLOAT, false, stride, start + 28);
      } else {
        gl.disableVertexAttribArray(2);
        gl.disableVertexAttribArray(3);
      }
      gl.drawElements(gl.TRIANGLES, quads * 6, gl.UNSIGNED_SHORT, 0);
    }
    gl.activeTexture(gl.TEXTURE0);
  }

  #begin(): void {
    const { gl } = this;
    gl.enable(gl.BLEND);
    gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
    gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, this.#indices);
    for (let attribute = 0; attribute < 2; attribute++) gl.enableVertexAttribArray(attribute);
  }

  #program(effects: boolean, units: number): SpriteProgram {
    const key = effects ? -units : units;
    let entry = this.#programs.get(key);
    if (!entry) {
      const { gl } = this;
      const program = buildProgram(gl, spriteShaders(effects, units), SPRITE_ATTRIBUTES);
      // biome-ignore lint/correctness/useHookAtTopLevel: this belongs to WebGL
      gl.useProgram(program);
      gl.uniform1iv(
        gl.getUniformLocation(program, "pictures[0]"),
        Array.from({ length: units }, (_, unit) => unit),
      );
      entry = { program, view: gl.getUniformLocation(program, "view") };
      this.#programs.set(key, entry);
    }
    return entry;
  }
}
