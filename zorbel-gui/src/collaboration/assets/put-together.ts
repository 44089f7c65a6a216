import type { Costume } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import { assetTypeOf, splitFileName } from "#runtime/serialise/assets.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { mergeVersions, readVersion } from "../../lib/merge-drawings/index.ts";
import type { KnownAssets } from "./own-changes.ts";

/** Two people have drawn on the same file, `base`. The later picture has just taken the place of the `last` one. */
export async function putTogether(
  vm: VirtualMachine,
  { centres }: KnownAssets,
  target: Target,
  costume: Costume,
  base: string,
  last: Costume,
): Promise<void> {
  const { id, format } = splitFileName(base);
  const { asset, md5ext } = costume;
  const centre = centres.get(base);
  const old = centre && (await vm.storage?.load(assetTypeOf(format), id, format).catch(() => null));
  if (!old || !asset || !last.asset) return;
  const later = await readVersion(asset, costume);
  const merged = mergeVersions(await readVersion(old, centre), await readVersion(last.asset, last), later);
  const index = target.getCostumes().indexOf(costume);
  if (!merged || index < 0 || costume.md5ext !== md5ext) return;
  const { centreX, centreY } = merged;
  if (!merged.isVector) await vm.updateBitmap(index, merged.image, centreX, centreY, 2, target.id);
  else if (!later?.isVector || merged.text !== later.text)
    vm.updateSvg(index, merged.text, centreX, centreY, target.id);
}
