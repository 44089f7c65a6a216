export { type Archive, isArchive, openArchive, packedFilesOf } from "./archive.ts";
export { fileNameOf, isFontData, takeAsset } from "./assets.ts";
export { PictureBounds, TooLargeError } from "./bounds.ts";
export { formatOf, loadCostume, loadCostumeFromAsset, showCostume, storedFile, wearsStandIn } from "./costumes.ts";
export type { DamagedPart } from "./damage.ts";
export {
  addExtensions,
  asTarget,
  bringBuiltinsBack,
  dropExtension,
  extensionsOf,
  extensionsOfReturning,
  loadExtensions,
  noExtensions,
  type ProjectExtensions,
  writeExtensionURLs,
} from "./extensions.ts";
export type { ProjectRuntime } from "./host.ts";
export { keepMembers, keptMembers } from "./kept.ts";
export { isFirstGeneration, openFile } from "./open.ts";
export {
  joinPieces,
  type PackedFile,
  type PackedFiles,
  packArchive,
  packFile,
  packStored,
  placeFiles,
  unpackFile,
} from "./pack.ts";
export {
  installMonitor,
  installProject,
  type LoadedProject,
  type LoadedSprites,
  packProject,
  platform,
  projectFiles,
  readProject,
  readSprite,
  readTwin,
  saveSprite,
  writeProject,
} from "./project.ts";
export { fixJSON, fixZip, mendParts, parseJson, validateProject } from "./repair.ts";
export { loadSound, openSound, rememberDecoded, SoundsReady } from "./sounds.ts";
export * from "./stored.ts";
export { findOptionsComment, optionsMark, readStoredOptions, storeOptions } from "./stored-options.ts";
export { discardTarget, stageFields, writeTarget } from "./targets.ts";
