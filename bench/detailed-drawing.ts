export const SHAPES = 500;
const POINTS = 24;

/** A costume as people draw them: round shapes with many points. Another `turn` gives it other colours. */
export function detailedDrawing(turn = 0): string {
  const shapes = Array.from({ length: SHAPES }, (_, i) => {
    const [x, y] = [(i % 25) * 19, Math.floor(i / 25) * 17];
    const curves = Array.from({ length: POINTS }, (_, k) => {
      const at = (angle: number, size: number) =>
        `${(Math.cos(angle) * size).toFixed(2)} ${(Math.sin(angle) * size).toFixed(2)}`;
      const angle = (k / POINTS) * 2 * Math.PI;
      return `c${at(angle, 0.8)} ${at(angle + 0.1, 1.6)} ${at(angle + 0.13, 2.4)}`;
    });
    return `<path d="M${x} ${y}${curves.join("")}z" fill="hsl(${i * 7 + turn} 70% 60%)" stroke="#333" stroke-width="0.5"/>`;
  });
  return `<svg xmlns="http://www.w3.org/2000/svg" width="480" height="360" viewBox="0 0 480 360">${shapes.join("")}</svg>`;
}
