/** A place near the middle of the stage, so that new sprites do not hide each other. */
export function randomizeSpritePosition(sprite: { x?: number; y?: number }): void {
  sprite.x = Math.floor(200 * Math.random() - 100);
  sprite.y = Math.floor(100 * Math.random() - 50);
}
