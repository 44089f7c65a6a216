/*
 * Turns a costume, a sound or a whole sprite into the plain item a backpack store takes: type,
 * name, MIME type, and body and thumbnail in base64. Costumes and sounds first wait for pending
 * edits, then look their format up in a table that also decides whether they can be stored at all.
 * Costumes and sprites get a thumbnail drawn from a costume, while sounds share a fixed one.
 */
import type { Costume, Sound } from "#runtime/model/records.ts";
import { toBase64 } from "#runtime/util/base64.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { getCostumeUrl } from "../costume-url.ts";
import { formatText } from "../format-text.ts";
import type { BackpackItem } from "./item.ts";
import { backpackSoundThumbnail } from "./sound-thumbnail.ts";
import { makeBackpackThumbnail } from "./thumbnail.ts";

const unknownFormat = {
  id: "pq.backpack.unknownFormat",
  defaultMessage: "Cannot serialize for format: {format}",
  description: "Alert; a costume or sound of this file type cannot go into the backpack",
};

/**
 * A format without an entry counts as one that cannot be stored: "svg" gives "image/svg+xml",
 * "tiff" gives undefined.
 */
const mimeTypes: Record<"costume" | "sound", Record<string, string | undefined>> = {
  costume: { svg: "image/svg+xml", png: "image/png", jpg: "image/jpeg" },
  sound: { wav: "audio/x-wav", mp3: "audio/mp3" },
};

/**
 * Tells the user and then throws, so no item is ever built without a MIME type.
 */
function mimeOf(type: "costume" | "sound", format: string): string {
  const mime = mimeTypes[type][format];
  if (mime) return mime;
  alert(formatText(unknownFormat, { format }));
  throw new Error(`Cannot serialize for format: ${format}`);
}

export async function serializeCostumeForBackpack(costume: Costume, vm: VirtualMachine): Promise<BackpackItem> {
  // An edit that is still being stored may change the format too.
  await vm.settleEdits();
  const { bitmapResolution, rotationCenterX, rotationCenterY } = costume;
  // The fields are evaluated in order, so an unknown format rejects before the body is exported or
  // a thumbnail drawn.
  return {
    type: "costume",
    name: costume.name,
    mime: mimeOf("costume", costume.dataFormat),
    body: vm.getExportedCostumeBase64(costume),
    thumbnail: await makeBackpackThumbnail(getCostumeUrl(costume.asset!)),
    costume: { bitmapResolution, rotationCenterX, rotationCenterY },
  };
}

export async function serializeSoundForBackpack(sound: Sound, vm: VirtualMachine): Promise<BackpackItem> {
  await vm.settleEdits();
  return {
    type: "sound",
    name: sound.name,
    mime: mimeOf("sound", sound.dataFormat),
    body: toBase64(sound.asset!.data),
    thumbnail: backpackSoundThumbnail,
  };
}

/** Rejects when the sprite is gone. */
export async function serializeSpriteForBackpack(targetId: string, vm: VirtualMachine): Promise<BackpackItem> {
  const target = vm.runtime.getTargetById(targetId);
  if (!target) throw new Error("This sprite does not exist.");
  // The picture is taken after the export has finished, from the costume that is current at that
  // moment.
  return {
    type: "sprite",
    name: target.getName(),
    mime: "application/zip",
    body: await vm.exportSprite(targetId, "base64"),
    thumbnail: await makeBackpackThumbnail(getCostumeUrl(target.getCurrentCostume()!.asset!)),
  };
}
