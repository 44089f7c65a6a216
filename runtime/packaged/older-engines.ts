/**
 * What the runtime uses and its packages may not find: desktop shells, system web views and the Node inside of packed
 * programs are years older than the browsers of today. Imported before anything else.
 */

import { rawInflateStream } from "./inflate.ts";

function provide(owner: object, name: string, value: unknown): void {
  if (!(name in owner)) Object.defineProperty(owner, name, { value, writable: true, configurable: true });
}

const onCopy = (change: (copy: unknown[], ...values: any[]) => void) =>
  function (this: unknown[], ...values: unknown[]) {
    const copy = [...this];
    change(copy, ...values);
    return copy;
  };
// All of ES2023, since that is what our types allow.
const copying = {
  toReversed: onCopy((copy) => copy.reverse()),
  toSorted: onCopy((copy, compare) => copy.sort(compare)),
  toSpliced: onCopy((copy, ...values) => copy.splice(...(values as [number, number]))),
  with: onCopy((copy, index, value) => {
    copy[index < 0 ? copy.length + index : index] = value;
  }),
};
for (const [name, value] of Object.entries(copying)) provide(Array.prototype, name, value);

provide(URL, "canParse", (url: string, base?: string) => {
  try {
    return Boolean(new URL(url, base));
  } catch {
    return false;
  }
});

// Some have it for everything but the kind that archives need. Trying it here would cost as much as reading the script
// once more: engines note where in it a stream was made.
const Native = globalThis.DecompressionStream;
function Complete(format: CompressionFormat) {
  try {
    return new Native(format);
  } catch (error) {
    if (format !== "deflate-raw") throw error;
    return rawInflateStream();
  }
}
Complete.prototype = Native?.prototype;
Object.assign(globalThis, { DecompressionStream: Complete });
