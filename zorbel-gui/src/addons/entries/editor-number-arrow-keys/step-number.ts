/** A sign, digits and at most one point. Longer numbers than this are left alone. */
const PLAIN = /^(?=.{1,30}$)[+-]?(\d+\.?\d*|\.\d+)$/;

export const isPlainNumber = (text: string): boolean => PLAIN.test(text);

/** A number without its point, as if there were so many digits behind it. */
function toInteger(text: string, decimals: number): bigint {
  const [whole, fraction = ""] = text.split(".");
  return BigInt(whole + fraction.padEnd(decimals, "0"));
}

/** Adds two numbers that are written out, to the last digit however long they are. */
export function addNumbers(...numbers: [string, string]): string {
  const decimals = Math.max(...numbers.map((text) => text.split(".")[1]?.length ?? 0));
  const [one, other] = numbers.map((text) => toInteger(text, decimals));
  const sum = one! + other!;
  const digits = String(sum < 0n ? -sum : sum).padStart(decimals + 1, "0");
  const whole = digits.slice(0, digits.length - decimals);
  const fraction = digits.slice(digits.length - decimals).replace(/0+$/, "");
  return `${sum < 0n ? "-" : ""}${whole}${fraction && `.${fraction}`}`;
}

/** A step that somebody has typed, written out and without a sign. Null for what is none, or is too small or large. */
export function readStep(typed: string): string | null {
  const size = typed === "" ? 0 : Math.abs(Number.parseFloat(typed));
  if (size !== 0 && !(size > 0.000_000_99 && size < 100_000_000)) return null;
  return size.toLocaleString("en", { maximumFractionDigits: 20, useGrouping: false });
}
