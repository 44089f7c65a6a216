export type GL = WebGLRenderingContext | WebGL2RenderingContext;

/** Attributes of the sprite programs, bound to fixed places so that all programs share one layout. */
export const SPRITE_ATTRIBUTES = ["position", "info", "shape", "look"];

/**
 * `info` holds four bytes: corner u, corner v, texture unit, opacity.
 * With effects, `shape` is (fisheye, whirl, pixelate columns, pixelate rows), `look` is (colour, brightness, mosaic).
 */
const spriteVertex = (effects: boolean) => `
attribute vec2 position;
attribute vec4 info;
uniform vec4 view;
varying vec2 point;
varying float unit;
varying float opacity;
${
  effects
    ? `attribute vec4 shape;
attribute vec3 look;
varying vec4 shapeEffects;
varying vec3 lookEffects;`
    : ""
}
void main() {
  gl_Position = vec4(position * view.xy + view.zw, 0.0, 1.0);
  point = info.xy;
  unit = info.z;
  opacity = info.w / 255.0;
  ${effects ? "shapeEffects = shape; lookEffects = look;" : ""}
}`;

/** Reads the texture of a unit; halving the choice keeps it short for every pixel. */
const pick = (from: number, to: number): string => {
  if (to - from === 1) return `color = texture2D(pictures[${from}], at, detail);`;
  const middle = (from + to) / 2;
  return `if (unit < ${middle - 1}.5) { ${pick(from, middle)} } else { ${pick(middle, to)} }`;
};

// The hue of greys has to shift too, so they get a little saturation, and black a little light.
// Where the shape is torn, a much smaller version would show. `detail` keeps to the largest one.
const changeShape = `
  if (lookEffects.z > 1.0 || shapeEffects.z > 0.0 || shapeEffects.y != 0.0 || shapeEffects.x != 1.0) detail = -16.0;
  if (lookEffects.z > 1.0) at = fract(lookEffects.z * at);
  if (shapeEffects.z > 0.0) at = (floor(at * shapeEffects.zw) + 0.5) / shapeEffects.zw;
  if (shapeEffects.y != 0.0) {
    vec2 offset = at - 0.5;
    float strength = max(1.0 - length(offset) / 0.5, 0.0);
    float angle = shapeEffects.y * strength * strength;
    float s = sin(angle);
    float c = cos(angle);
    at = mat2(c, -s, s, c) * offset + 0.5;
  }
  if (shapeEffects.x != 1.0) {
    vec2 offset = (at - 0.5) / 0.5;
    float size = length(offset);
    if (size > 0.0) at = 0.5 + offset / size * pow(min(size, 1.0), shapeEffects.x) * max(1.0, size) * 0.5;
  }`;

const changeLook = `
  if (color.a > 0.0 && (lookEffects.x > 0.0 || lookEffects.y != 0.0)) {
    vec3 rgb = clamp(color.rgb / color.a, 0.0, 1.0);
    if (lookEffects.x > 0.0) {
      vec3 hsv = toHsv(rgb);
      if (hsv.z < 0.055) hsv = vec3(0.0, 1.0, 0.055);
      else if (hsv.y < 0.09) hsv = vec3(0.0, 0.09, hsv.z);
      hsv.x = fract(hsv.x + lookEffects.x);
      rgb = toRgb(hsv);
    }
    color.rgb = clamp(rgb + lookEffects.y, 0.0, 1.0) * color.a;
  }`;

const colorSpaces = `
vec3 toHsv(vec3 rgb) {
  float high = max(rgb.r, max(rgb.g, rgb.b));
  float span = high - min(rgb.r, min(rgb.g, rgb.b));
  if (span <= 0.0) return vec3(0.0, 0.0, high);
  float hue = high == rgb.r ? (rgb.g - rgb.b) / span : high == rgb.g ? (rgb.b - rgb.r) / span + 2.0 : (rgb.r - rgb.g) / span + 4.0;
  return vec3(fract(hue / 6.0), span / high, high);
}
vec3 toRgb(vec3 hsv) {
  vec3 hue = clamp(abs(fract(hsv.x + vec3(0.0, 2.0 / 3.0, 1.0 / 3.0)) * 6.0 - 3.0) - 1.0, 0.0, 1.0);
  return hsv.z * mix(vec3(1.0), hue, hsv.y);
}`;

const spriteFragment = (effects: boolean, units: number) => `
precision ${effects ? "highp" : "mediump"} float;
varying vec2 point;
varying float unit;
varying float opacity;
uniform sampler2D pictures[${units}];
${effects ? `varying vec4 shapeEffects;\nvarying vec3 lookEffects;\n${colorSpaces}` : ""}
void main() {
  vec2 at = point;
  vec4 color;
  // Which of a texture's versions is taken: one that is a little sharper than even.
  float detail = -0.5;
  ${effects ? changeShape : ""}
  ${pick(0, units)}
  ${effects ? changeLook : ""}
  gl_FragColor = color * opacity;
}`;

export const spriteShaders = (effects: boolean, units: number): [string, string] => [
  spriteVertex(effects),
  spriteFragment(effects, units),
];

export const PEN_ATTRIBUTES = ["position", "line", "reach", "color"];

/**
 * A line with round ends. `line` is the point in pixels relative to the start of the line, turned so that the line runs
 * along x; `reach` is (length, radius).
 */
export const penShaders: [string, string] = [
  `
attribute vec2 position;
attribute vec2 line;
attribute vec2 reach;
attribute vec4 color;
uniform vec4 view;
varying vec2 point;
varying vec2 extent;
varying vec4 ink;
void main() {
  gl_Position = vec4(position * view.xy + view.zw, 0.0, 1.0);
  point = line;
  extent = reach;
  ink = color;
}`,
  `
precision highp float;
varying vec2 point;
varying vec2 extent;
varying vec4 ink;
void main() {
  vec2 offset = vec2(point.x - clamp(point.x, 0.0, extent.x), point.y);
  gl_FragColor = ink * clamp(extent.y - length(offset) + 0.5, 0.0, 1.0);
}`,
];

export function buildProgram(gl: GL, [vertex, fragment]: [string, string], attributes: string[]): WebGLProgram {
  const program = gl.createProgram()!;
  for (const [type, source] of [
    [gl.VERTEX_SHADER, vertex],
    [gl.FRAGMENT_SHADER, fragment],
  ] as const) {
    const shader = gl.createShader(type)!;
    gl.shaderSource(shader, source);
    gl.compileShader(shader);
    gl.attachShader(program, shader);
    gl.deleteShader(shader);
  }
  attributes.forEach((name, place) => {
    gl.bindAttribLocation(program, place, name);
  });
  gl.linkProgram(program);
  if (!gl.getProgramParameter(program, gl.LINK_STATUS) && !gl.isContextLost()) {
    const logs = (gl.getAttachedShaders(program) ?? []).map((shader) => gl.getShaderInfoLog(shader));
    throw new Error(`The stage's shader does not compile: ${gl.getProgramInfoLog(program)} ${logs.join(" ")}`);
  }
  return program;
}
