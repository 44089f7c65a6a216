/** The last turn of the wheel, for extensions. */
export class MouseWheel {
  deltaX = 0;
  deltaY = 0;

  postData({ deltaX = 0, deltaY = 0 }: { deltaX?: number; deltaY?: number }): void {
    this.deltaX = deltaX;
    this.deltaY = deltaY;
  }
}
