import type { BlockPackage } from "../engine/scripts.ts";
import { controlBlocks } from "./control.ts";
import { dataBlocks } from "./data.ts";
import { eventBlocks } from "./events.ts";
import { looksBlocks } from "./looks.ts";
import { motionBlocks } from "./motion.ts";
import { operatorBlocks } from "./operators.ts";
import { procedureBlocks } from "./procedures.ts";
import { sensingBlocks } from "./sensing.ts";
import { soundBlocks } from "./sound.ts";

/** The blocks of the core, one package per category. */
export const coreBlocks: readonly BlockPackage[] = [
  motionBlocks,
  looksBlocks,
  soundBlocks,
  eventBlocks,
  controlBlocks,
  sensingBlocks,
  operatorBlocks,
  dataBlocks,
  procedureBlocks,
];
