/** Files and folders that are copied beside a page as they are. `to` begins with the scheme that serves them. */
export const staticFiles = [{ from: "block-kit/media", to: "pq-editor/static/blocks-media" }];
