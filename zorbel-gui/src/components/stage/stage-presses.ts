import styles from "./stage-wrapper/stage-wrapper.module.css";

let isPlayed = false;

function follow({ target }: Event): void {
  isPlayed = target instanceof Element && target.closest(`.${styles.stageWrapper}`) !== null;
}

/** Follows presses in the whole page. Returns how to stop that. */
export function watchStagePresses(): () => void {
  const presses = ["mousedown", "touchstart"];
  for (const type of presses) document.addEventListener(type, follow, true);
  return () => {
    for (const type of presses) document.removeEventListener(type, follow, true);
  };
}

/** After a press on the stage or its controls, plain keys are for the project alone, until one elsewhere. */
export const isStagePlayed = (): boolean => isPlayed;
