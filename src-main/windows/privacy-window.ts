/*
 * Shows the privacy page, with all its behaviour inherited from `SmallWindow`.
 */
import { SmallWindow } from "./small-window.ts";

export class PrivacyWindow extends SmallWindow {
  constructor() {
    super("privacy");
  }
}
