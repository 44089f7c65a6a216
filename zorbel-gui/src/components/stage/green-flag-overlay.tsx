/*
 * Lays a green flag over the stage and starts the project when any part of the cover is clicked.
 */
import { Box } from "#widgets/layout/box.tsx";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { setVmStarted } from "../../reducers/vm-status.ts";
import { greenFlagIcon } from "./controls/icons.ts";

interface Props {
  className: string;
  wrapperClass: string;
}

/** Covers a stage that has not been started; a click starts the project. */
export function GreenFlagOverlay({ className, wrapperClass }: Props) {
  const { dispatch } = useEditorStore();
  const vm = useEditorState((state) => state.zorbelGui.vm);
  // The machine is started before it gets the flag, and the store is told last, once both calls
  // have returned without an error.
  const handleClick = () => {
    vm.start();
    vm.greenFlag();
    dispatch(setVmStarted(true));
  };
  return (
    <Box className={wrapperClass} onClick={handleClick}>
      <div className={className}>
        <img alt="" draggable={false} src={greenFlagIcon} />
      </div>
    </Box>
  );
}
