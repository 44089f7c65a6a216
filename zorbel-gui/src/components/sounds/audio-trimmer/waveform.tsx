import { memo } from "react";

interface Props {
  /** Levels, one for each stretch of the sound. */
  data: readonly number[];
  height: number;
  width: number;
}

/** The outline of a sound: along the top from left to right, and back along the bottom. */
function waveformPath(data: readonly number[], width: number, height: number): string {
  const step = Math.max(1, Math.ceil(data.length / width));
  // The loudest of each stretch: a short sound in a long silence must not fall between two points.
  const levels = Array.from({ length: Math.ceil(data.length / step) }, (_, i) =>
    Math.max(...data.slice(i * step, (i + 1) * step)),
  );
  if (levels.length === 1) levels.push(levels[0]!);
  const last = levels.length - 1;
  const top = levels.map((level, i) => [(width * i) / last, (height * level) / 2] as const);
  const points = [...top, ...top.map(([x, y]) => [x, -y] as const).reverse()];
  const curves = points.map(([x, y], i) => {
    const [nextX, nextY] = points[(i + 1) % points.length]!;
    return `Q${x.toFixed(1)} ${y.toFixed(1)} ${((x + nextX) / 2).toFixed(1)} ${((y + nextY) / 2).toFixed(1)}`;
  });
  return `M0 0${curves.join("")}Z`;
}

export const Waveform = memo(function Waveform({ data, height, width }: Props) {
  return (
    <svg
      aria-hidden="true"
      height="100%"
      preserveAspectRatio="none"
      viewBox={`0 0 ${width} ${height}`}
      width="100%"
      style={{ display: "block" }}
    >
      {data.length > 0 && (
        <path
          d={waveformPath(data, width, height)}
          fill="var(--sound-secondary, #cf63cf)"
          stroke="var(--sound-tertiary, #bd42bd)"
          strokeLinejoin="round"
          strokeWidth={1}
          transform={`translate(0 ${height / 2}) scale(1 -1)`}
        />
      )}
    </svg>
  );
});
