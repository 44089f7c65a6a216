/*
 * Asks the user one yes-or-no question in a window of its own and hands the answer to whoever
 * called `ask`. A single promise carries it, settled by the page's answer or by the closing of the
 * window.
 */
import type { SecurityPromptOperations } from "#bridge/types.ts";
import { translate } from "../l10n/index.ts";
import { type AppWindow, answers } from "./app-window.ts";
import { SmallWindow } from "./small-window.ts";

export type AskedPermission = ReturnType<SecurityPromptOperations["getRequest"]>["kind"];

/** Asks whether a project may use something private. Closing the window means no. */
export class SecurityPromptWindow extends SmallWindow {
  /**
   * Set while `decided` is being built, because a promise runs its executor at once. It must stay
   * declared above that field.
   */
  private decide!: (allowed: boolean) => void;
  private readonly decided = new Promise<boolean>((resolve) => (this.decide = resolve));

  constructor(
    private readonly permission: AskedPermission,
    opener: AppWindow,
  ) {
    super("security-prompt", { opener, size: { width: 440, height: 240 } });
  }

  async ask(): Promise<boolean> {
    await this.open();
    return this.decided;
  }

  protected override operations() {
    return answers<SecurityPromptOperations>({
      getRequest: () => ({ kind: this.permission, text: translate(`security-prompt.${this.permission}`) }),
      answer: async (allowed) => {
        // The answer must come before the closing, which itself decides false. A promise keeps its
        // first value, so a yes stays a yes.
        this.decide(allowed === true);
        await this.close();
      },
    });
  }

  protected override handleClosed(): void {
    this.decide(false);
  }
}
