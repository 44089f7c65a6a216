/*
 * Makes scripts, pictures and sounds of a wanted size, so that large projects need no stored
 * samples. Scripts are nested lists in the form that buildProject takes; media are complete PNG,
 * WAV and MP3 bytes, with headers written by hand around random content. Two calls therefore give
 * different bytes, which matters to callers that name files by their hash.
 */
import { randomFillSync } from "node:crypto";
import { deflateSync } from "node:zlib";
import { crc32 } from "#runtime/serialise/crc32.ts";
import type { Block, Stack } from "#runtime/testing/build.ts";

const flag: Block = ["event_whenflagclicked"];

/** Ten commands, three of them in a loop. */
const round = (): Stack => [
  ["motion_movesteps", { STEPS: 10 }],
  ["looks_say", { MESSAGE: "Hello!" }],
  [
    "control_repeat",
    {
      TIMES: 10,
      SUBSTACK: [
        ["motion_turnright", { DEGREES: 10 }],
        ["motion_changexby", { DX: ["operator_add", { NUM1: 10, NUM2: 10 }] }],
        ["looks_show"],
      ],
    },
  ],
  ["looks_hide"],
  ["motion_gotoxy", { X: 10, Y: 10 }],
  ["looks_sayforsecs", { MESSAGE: "Hello!", SECS: 10 }],
  ["motion_turnleft", { DEGREES: 10 }],
];
/** Always ten commands, or a multiple of them. */
export const makeScript = (commands: number): Stack => [flag, ...Array.from({ length: commands / 10 }, round).flat()];

/** A picture of noise, which no packing makes smaller. */
export function makePicture(width: number, height: number): Uint8Array {
  // A row is one filter byte and four bytes for each pixel: 240 by 180 gives 961 * 180 = 172,980
  // bytes.
  const rows = randomFillSync(Buffer.alloc((1 + 4 * width) * height));
  // Filter 0 means that the row is stored as it is. A random byte here would mostly be no valid
  // filter, and the picture could not be decoded.
  for (let y = 0; y < height; y++) rows[y * (1 + 4 * width)] = 0;
  // The length counts the content alone, while the checksum covers the type as well. For IEND the
  // length is 0 and the sum is taken over its four letters.
  const chunk = (type: string, content: Uint8Array): Buffer => {
    const body = Buffer.concat([Buffer.from(type), content]);
    const [size, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
    size.writeUInt32BE(content.length);
    sum.writeUInt32BE(crc32(body));
    return Buffer.concat([size, body, sum]);
  };
  // Eight bits a channel, and colour type 6, which is RGBA. The eight zeros in front are
  // overwritten with width and height.
  const header = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, 6, 0, 0, 0]);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  const start = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
  return Buffer.concat([
    start,
    chunk("IHDR", header),
    chunk("IDAT", deflateSync(rows, { level: 1 })),
    chunk("IEND", Buffer.alloc(0)),
  ]);
}

/** A recording of noise, in one channel. */
export function makeRecording(seconds: number): Uint8Array {
  // 44,100 samples of two bytes a second, so 24 seconds take 2,116,800 bytes.
  const size = 88200 * seconds;
  const header = Buffer.alloc(44);
  header.write("RIFF");
  header.writeUInt32LE(36 + size, 4);
  header.write("WAVEfmt ", 8);
  // Two of these numbers hold two 16-bit fields each, the lower one first: PCM and one channel,
  // then two bytes a sample and 16 bits. The five fill bytes 16 to 35, right up to the data mark.
  for (const [i, value] of [16, 1 | (1 << 16), 44100, 88200, 2 | (16 << 16)].entries())
    header.writeUInt32LE(value, 16 + 4 * i);
  header.write("data", 36);
  header.writeUInt32LE(size, 40);
  return Buffer.concat([header, randomFillSync(Buffer.alloc(size))]);
}

/** Music in MP3, 128 kilobits a second. It is silent, and noise fills what that leaves free. */
export function makeMusic(seconds: number): Uint8Array {
  // 144 * 128,000 / 44,100 is 417.96, cut to 417 for a frame without padding. Each frame lasts
  // 1,152 samples, so 260 seconds make 9,953 frames.
  const frame = 417;
  const music = randomFillSync(Buffer.alloc(frame * Math.round((seconds * 44100) / 1152)));
  for (let at = 0; at < music.length; at += frame) {
    music.writeUInt32BE(0xfffb9000, at);
    // These 32 bytes are the side information of a stereo frame. As zeros they say that no sound
    // data follows, so a decoder skips the noise behind them.
    music.fill(0, at + 4, at + 36);
  }
  return music;
}
