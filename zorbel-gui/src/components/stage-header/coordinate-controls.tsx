import { useRef, useState } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { fixedText } from "../../lib/fixed-text.ts";
import { clamp } from "../../lib/geometry.ts";
import { coordinatesHiddenIcon, coordinatesShownIcon, largerTextIcon, smallerTextIcon } from "./icons.ts";
import { StageButton } from "./stage-button.tsx";
import styles from "./stage-header.module.css";

/** Pixels of the text in the coordinate grid. */
const START_SIZE = 14;
const SMALLEST = 10;
const LARGEST = 18;

interface Props {
  /** There is no room for the buttons of the text size. */
  isSmall: boolean;
  vm: VirtualMachine;
}

/** Shows and hides the grid of coordinates on the stage, and sets the size of its text. */
export function CoordinateControls({ isSmall, vm }: Props) {
  const [isShown, setShown] = useState(false);
  const fontSize = useRef(START_SIZE);

  const toggle = () => {
    vm.triggerCoordinate(!isShown);
    setShown(!isShown);
  };
  const changeFontSize = (difference: number) => {
    fontSize.current = clamp(fontSize.current + difference, SMALLEST, LARGEST);
    vm.setCoordinateFontSize(fontSize.current);
  };

  return (
    <div className={styles.coordinateControls}>
      <StageButton
        alt={fixedText(isShown ? "关闭坐标" : "开启坐标")}
        icon={isShown ? coordinatesShownIcon : coordinatesHiddenIcon}
        pressed={isShown}
        onClick={toggle}
      />
      {isShown && !isSmall && (
        <>
          <StageButton alt={fixedText("缩小字体")} icon={smallerTextIcon} onClick={() => changeFontSize(-1)} />
          <StageButton alt={fixedText("放大字体")} icon={largerTextIcon} onClick={() => changeFontSize(1)} />
        </>
      )}
    </div>
  );
}
