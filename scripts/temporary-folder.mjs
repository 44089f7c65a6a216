// Every test run has a temporary folder of its own, which goes at the end with all that the tests left in it.

import fs from "node:fs";
import os from "node:os";
import path from "node:path";

export default function setUp() {
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), "kelvra-tests-"));
  for (const name of ["TMPDIR", "TEMP", "TMP"]) process.env[name] = folder;
  return () => fs.rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
}
