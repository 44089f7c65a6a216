/*
 * Registers an add-on made of stylesheets alone, where a single select setting decides which of
 * them applies.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * The choices "icons" and "labels" each bring in one stylesheet. The default "both" matches
 * neither condition, so the menu bar keeps its own look.
 */
export default {
  name: "Customizable editor menu bar",
  description: "Allows you to hide specific editor menu bar items or remove their labels or icons.",
  tags: [],
  dynamicDisable: true,
  info: [
    {
      id: "small-screens",
      text: "The text labels may be automatically replaced by icons on smaller windows.",
      type: "notice",
    },
  ],
  settings: [
    {
      id: "menu-labels",
      name: "Show menu...",
      type: "select",
      potentialValues: [
        { id: "both", name: "Icons and labels" },
        { id: "icons", name: "Icons only" },
        { id: "labels", name: "Labels only" },
      ],
      default: "both",
      dynamic: true,
    },
  ],
  userstyles: [
    { url: "menu-icons.css", if: { settings: { "menu-labels": "icons" } } },
    { url: "menu-labels.css", if: { settings: { "menu-labels": "labels" } } },
  ],
} satisfies AddonManifest;
