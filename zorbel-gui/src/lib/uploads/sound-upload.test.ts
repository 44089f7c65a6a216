/*
 * Runs soundUpload on the first bytes of several kinds of files and checks whether their data is
 * kept or rewritten as WAV.
 */
import { expect, test } from "vitest";
import { ZorbelStorage } from "#runtime/storage/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { soundUpload } from "./sound-upload.ts";

/** Takes anything for a short sound. */
const vm = {
  storage: new ZorbelStorage(),
  runtime: {
    audioEngine: {
      // Four samples are enough: soundUpload refuses a buffer of fewer than two.
      decodeSoundPlayer: async () => ({
        buffer: { length: 4, numberOfChannels: 1, sampleRate: 8000, getChannelData: () => new Float32Array(4) },
      }),
    },
  },
} as unknown as VirtualMachine;

/**
 * The last two of the ten header bytes give the length: 1 * 128 + 2 = 130, as many as the dashes.
 */
const title = `ID3\x03\0\0\0\0\x01\x02${"-".repeat(130)}`;

test.each([
  ["an MP3 file", "\xff\xfb\x90\0", "audio/mpeg", "mp3"],
  ["an MP3 file with a title", `${title}\xff\xfb\x90\0`, "", "mp3"],
  ["an MP3 file with a gap after its title", `${title}\0\0\0\xff\xfb\x90\0`, "audio/mpeg", "mp3"],
  ["a FLAC file with a title", `${title}fLaC`, "audio/flac", "converted"],
  ["an AAC file with a title", `${title}\xff\xf1\x50\x80`, "audio/aac", "converted"],
  ["a WebM file that is called MP3", "\x1a\x45\xdf\xa3\x9f", "audio/mpeg", "converted"],
  ["an MP4 file that is called MP3", "\0\0\0\x20ftypM4A ", "audio/mpeg", "converted"],
  ["a WAV file", "RIFF____WAVEfmt ", "audio/x-wav", "wav"],
  ["a file of no known type", "????", "", "converted"],
])("%s is stored in a format that projects have", async (_, text, type, expected) => {
  const data = new Uint8Array(Buffer.from(text, "latin1"));
  const { asset, dataFormat } = await soundUpload(data, type, "song", vm);
  const isKept = Buffer.from(asset!.data).equals(data);
  // Changed bytes count as converted only if they are called wav; otherwise this is false, which
  // no row expects.
  expect(isKept ? dataFormat : dataFormat === "wav" && "converted").toBe(expected);
});
