export { kit, kit as default } from "./facade.ts";
export type { Kit } from "./kit.ts";
export { type PreparedRuntime, prepareBlockEditor } from "./prepare.ts";

import "./members.ts";
