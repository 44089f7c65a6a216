export { kit, kit as default } from "./facade.ts";
