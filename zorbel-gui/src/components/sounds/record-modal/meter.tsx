/**
 * Draws a level as 19 stacked bars, then lays a translucent cover over the unlit ones from the top
 * down.
 */
interface Props {
  height: number;
  level: number;
  width: number;
}

const BARS = 19;
const GAP = 2.5;
/** Green up to here, then yellow, then red. */
const colors = [
  { below: 11, color: "#4cb36b" },
  { below: 16, color: "#ffbf00" },
  { below: BARS, color: "#ff6680" },
];

/** How loud the microphone is, as a column of lights. */
export function Meter({ height, level, width }: Props) {
  // There is a gap above and below the bars too, hence BARS + 1: at height 172, (172 - 50) / 19 is
  // about 6.42.
  const barHeight = (height - GAP * (BARS + 1)) / BARS;
  const lit = Math.min(BARS, Math.floor(BARS * level));
  // Ends the cover halfway through a gap. Level 0.5 lights floor(9.5) = 9 bars.
  const hidden = (BARS - lit) * (barHeight + GAP) + GAP / 2;
  return (
    <svg aria-hidden="true" height={height} viewBox={`0 0 ${width} ${height}`} width={width}>
      {Array.from({ length: BARS }, (_, bar) => (
        <rect
          fill={colors.find(({ below }) => bar < below)!.color}
          height={barHeight}
          key={bar}
          rx={3}
          width={width - 2}
          x={1}
          y={height - (GAP + barHeight) * (bar + 1)}
        />
      ))}
      <rect
        fill="var(--ui-primary)"
        height={height}
        opacity={0.75}
        style={{ transformOrigin: "top", transform: `scaleY(${hidden / height})` }}
        width={width}
      />
    </svg>
  );
}
