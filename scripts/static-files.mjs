import fs from "node:fs";
import path from "node:path";

const fonts = "node_modules/@fontsource";

/** Files and folders that are copied beside a page as they are. `to` begins with the scheme that serves them. */
export const staticFiles = [
  { from: "block-kit/media", to: "pq-editor/static/blocks-media" },
  { from: "distribution/extensions", to: "pq-editor/static/extensions" },
  { from: "library/catalogues", to: "pq-editor/static/libraries" },
  { from: "library/previews", to: "pq-editor/static/libraries/previews" },
  { from: "library/licences", to: "pq-editor/static/library-licences" },
  // The stage's fonts may only be passed on with their licences.
  ...fs.readdirSync(path.join(import.meta.dirname, "..", fonts)).map((font) => ({
    from: `${fonts}/${font}/LICENSE`,
    to: `pq-editor/static/font-licences/${font}.txt`,
  })),
];
