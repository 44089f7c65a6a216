import { EARS, type Hat, HEXAGONAL, ROUND, type Shape } from "#block-kit/render/outline.ts";

/**
 * What stands around a block in place of its body: brackets at both ends of a value, a line before a command. It goes on
 * around a head, which would be a face without one.
 */
export function linesOf(output: Shape | null, hat: Hat, width: number, height: number): string {
  const half = height / 2;
  const end = width - half;
  if (output === null) return `M0,${height}V0${hat === "ears" ? EARS : ""}`;
  if (output === HEXAGONAL) return `M${half},${height}L0,${half}L${half},0M${end},${height}L${width},${half}L${end},0`;
  if (output === ROUND) {
    return `M${half},${height}A${half},${half} 0 0 1 ${half},0M${end},${height}A${half},${half} 0 0 0 ${end},0`;
  }
  return `M4,${height}H0V0H4M${width - 4},${height}H${width}V0H${width - 4}`;
}
