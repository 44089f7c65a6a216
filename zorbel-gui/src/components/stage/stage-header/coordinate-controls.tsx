import { useState } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { clamp } from "#widgets/geometry.ts";
import { fixedText } from "../../../lib/fixed-text.ts";
import { coordinatesHiddenIcon, coordinatesShownIcon, largerTextIcon, smallerTextIcon } from "./icons.ts";
import { StageButton } from "./stage-button.tsx";
import styles from "./stage-header.module.css";

/** Pixels of the text in the coordinate grid. */
const minCoordinateFontSize = 10;
const maxCoordinateFontSize = 18;

interface Props {
  /** There is no room for the buttons of the text size. */
  isSmall: boolean;
  vm: VirtualMachine;
}

/** Shows and hides the grid of coordinates on the stage, and sets the size of its text. */
export function CoordinateControls({ isSmall, vm }: Props) {
  // The grid outlives this header, which full screen takes away.
  const [isShowCoordinate, setShowCoordinate] = useState(vm.runtime.coordinateGrid.isShown);

  const handleTriggerCoordinate = () => {
    vm.triggerCoordinate(!isShowCoordinate);
    setShowCoordinate(!isShowCoordinate);
  };
  const changeFontSize = (difference: number) => {
    const size = vm.runtime.coordinateGrid.fontSize + difference;
    vm.setCoordinateFontSize(clamp(size, minCoordinateFontSize, maxCoordinateFontSize));
  };

  const handleZoomOutCoordinateFontSize = () => changeFontSize(-1);
  const handleZoomInCoordinateFontSize = () => changeFontSize(1);

  return (
    <div className={styles.coordinateControls}>
      <StageButton
        alt={fixedText(isShowCoordinate ? "关闭坐标" : "开启坐标")}
        icon={isShowCoordinate ? coordinatesShownIcon : coordinatesHiddenIcon}
        pressed={isShowCoordinate}
        onClick={handleTriggerCoordinate}
      />
      {isShowCoordinate && !isSmall && (
        <>
          <StageButton alt={fixedText("缩小字体")} icon={smallerTextIcon} onClick={handleZoomOutCoordinateFontSize} />
          <StageButton alt={fixedText("放大字体")} icon={largerTextIcon} onClick={handleZoomInCoordinateFontSize} />
        </>
      )}
    </div>
  );
}
