/**
 * Types the default export of each `.svelte` import as a Svelte component.
 */
declare module "*.svelte" {
  import type { Component } from "svelte";

  const component: Component;
  export default component;
}
