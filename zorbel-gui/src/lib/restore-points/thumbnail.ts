import { fromBase64 } from "#runtime/util/base64.ts";
import type { VirtualMachine } from "#runtime/vm.ts";

const WAIT_FOR_A_FRAME = 100;
// A renderer that lost its context never answers. The project matters more than its picture.
const GIVE_UP = 2000;

/** A PNG of the stage as it stands, or null when the renderer gives none. */
export function takeThumbnail(vm: VirtualMachine): Promise<Uint8Array | null> {
  const { renderer } = vm;
  if (!renderer) return Promise.resolve(null);
  return new Promise((resolve) => {
    // A stage at rest draws no frame by itself.
    const drawing = setTimeout(() => renderer.draw(), WAIT_FOR_A_FRAME);
    const givingUp = setTimeout(() => resolve(null), GIVE_UP);
    renderer.requestSnapshot((address: string) => {
      clearTimeout(drawing);
      clearTimeout(givingUp);
      resolve(fromBase64(address.slice(address.indexOf(",") + 1)));
    });
  });
}
