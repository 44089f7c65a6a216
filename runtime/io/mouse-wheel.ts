/** The wheel over the stage. */
export class MouseWheel {
  /** The last turn, for extensions. */
  deltaX = 0;
  deltaY = 0;

  constructor(private readonly onTurn: (key: "up arrow" | "down arrow") => void) {}

  /** Scripts hear of the wheel as of the arrow keys: projects scroll their lists this way. */
  postData({ deltaX = 0, deltaY = 0 }: { deltaX?: number; deltaY?: number }): void {
    this.deltaX = deltaX;
    this.deltaY = deltaY;
    if (deltaY !== 0) this.onTurn(deltaY < 0 ? "up arrow" : "down arrow");
  }
}
