const DECIMAL = /^\s*[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?\s*$/i;

export interface SliderRange {
  min: number;
  max: number;
  /** The slider moves in whole steps. */
  isDiscrete: boolean;
}

/** The range between two texts, in either order; null unless both are numbers. */
export function readRange(...texts: [string, string]): SliderRange | null {
  const numbers = texts.map(Number);
  if (!texts.every((text) => DECIMAL.test(text)) || !numbers.every(Number.isFinite)) return null;
  return {
    min: Math.min(...numbers),
    max: Math.max(...numbers),
    isDiscrete: texts.every((text) => !text.includes(".")),
  };
}

/** How far one step of the slider goes. */
export const sliderStep = ({ min, max, isDiscrete }: SliderRange): number =>
  isDiscrete ? 1 : Math.min(0.01, (max - min) / 100) || 0.01;
