/*
 * Draws progress as two equal circles, a full ring and above it an arc whose dash length follows
 * `value / max`. A quarter turn back makes the arc start at the top.
 */
import { classNames } from "../class-names.ts";
import styles from "./progress-ring.module.css";

interface Props {
  className?: string;
  max?: number;
  sizePx: number;
  strokeWidthPx?: number;
  value: number;
}

export function ProgressRing({ className, max = 1, sizePx, strokeWidthPx = 4, value }: Props) {
  const centre = sizePx / 2;
  // A stroke lies half on each side of its path: size 40 and stroke 4 give radius 18, reaching
  // exactly 20.
  const radius = (sizePx - strokeWidthPx) / 2;
  const length = 2 * Math.PI * radius;
  const circle = { cx: centre, cy: centre, r: radius, strokeWidth: strokeWidthPx };
  return (
    <div className={classNames(styles.progressRing, className)}>
      <svg className={styles.progressRingSvg} height={sizePx} role="presentation" width={sizePx}>
        <circle {...circle} className={styles.progressRingRing} />
        <circle
          {...circle}
          className={styles.progressRingValue}
          strokeDasharray={`${(length * value) / max} ${length}`}
          transform={`rotate(-90 ${centre} ${centre})`}
        />
      </svg>
    </div>
  );
}
