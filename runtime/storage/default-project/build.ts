/*
 * Builds a project archive in memory and wraps it as base64 in the text of a TypeScript module.
 * Each drawing and the generated chirp is named by the MD5 of its bytes, and the project
 * description refers to it by that name. Assets are therefore collected while the description is
 * put together, and both are packed only afterwards.
 */
import { readFileSync } from "node:fs";
import { encodeWav } from "../../audio/wav.ts";
import { joinPieces, packArchive } from "../../serialise/pack.ts";
import { toBase64 } from "../../util/base64.ts";
import { md5 } from "../md5.ts";
import { chirpRate, chirpSamples } from "./chirp.ts";

/**
 * Resolved against this module, so the directory in which the process was started does not matter.
 */
const read = (file: string) => new Uint8Array(readFileSync(new URL(file, import.meta.url)));

/**
 * Makes the archive of the project that a new window shows, out of the drawings in this folder.
 * `archive.ts` holds the result; the test beside this file writes it anew when told to update.
 */
async function buildDefaultProject(): Promise<Uint8Array> {
  // Keyed by content name, so equal drawings would share one entry. The order of insertion becomes
  // the order in the archive: the chirp, then the costumes as `project` calls for them.
  const files = new Map<string, Uint8Array>();
  const addAsset = (data: Uint8Array, dataFormat: string) => {
    const assetId = md5(data);
    const md5ext = `${assetId}.${dataFormat}`;
    files.set(md5ext, data);
    return { assetId, dataFormat, md5ext };
  };
  const costume = (name: string, file: string, rotationCenterX: number, rotationCenterY: number) => {
    const { assetId, dataFormat, md5ext } = addAsset(read(file), "svg");
    return { assetId, name, bitmapResolution: 1, md5ext, dataFormat, rotationCenterX, rotationCenterY };
  };
  // 22050 * 0.42 gives 9261 samples. The same array is encoded and counted, so `sampleCount`
  // agrees with the WAV data.
  const samples = chirpSamples();
  const { assetId, dataFormat, md5ext } = addAsset(encodeWav(chirpRate, [samples]), "wav");
  const chirp = {
    assetId,
    name: "chirp",
    dataFormat,
    format: "",
    rate: chirpRate,
    sampleCount: samples.length,
    md5ext,
  };

  // The order of the keys is also their order in the JSON text, so moving one changes the
  // archive's bytes.
  const project = {
    targets: [
      {
        isStage: true,
        name: "Stage",
        variables: { "`jEk@4|i[#Fk?(8x)AV.-my variable": ["my variable", 0] },
        lists: {},
        broadcasts: {},
        blocks: {},
        comments: {},
        currentCostume: 0,
        costumes: [costume("hills", "hills.svg", 240, 180)],
        sounds: [],
        volume: 100,
        layerOrder: 0,
        tempo: 60,
        videoTransparency: 50,
        videoState: "on",
        textToSpeechLanguage: null,
      },
      {
        isStage: false,
        name: "Pip",
        variables: {},
        lists: {},
        broadcasts: {},
        blocks: {},
        comments: {},
        currentCostume: 0,
        costumes: [costume("wings up", "wings-up.svg", 62, 64), costume("wings down", "wings-down.svg", 62, 64)],
        sounds: [chirp],
        volume: 100,
        layerOrder: 1,
        visible: true,
        x: 0,
        y: 0,
        size: 100,
        direction: 90,
        draggable: false,
        rotationStyle: "all around",
      },
    ],
    monitors: [],
    extensions: [],
    meta: { semver: "3.0.0", vm: "1.0.0", agent: "" },
  };
  const json = new TextEncoder().encode(JSON.stringify(project));
  // Stored without packing, so that every machine makes the same bytes.
  return joinPieces(await packArchive([["project.json", json], ...files], false));
}

/** The module `archive.ts` as text. */
export async function archiveModule(): Promise<string> {
  // Base64 has neither quotes nor backslashes, so the text can stand in a string literal
  // unescaped.
  const text = toBase64(await buildDefaultProject());
  return `// Made by build.ts from the drawings beside it.\nexport const archiveBase64 =\n  "${text}";\n`;
}
