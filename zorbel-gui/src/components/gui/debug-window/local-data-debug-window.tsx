import { LoadedDialog } from "#widgets/on-demand/loaded-dialog.tsx";
import { useKeys } from "../../../lib/keys.ts";

const dialog = async () => (await import("./local-data-debug-dialog.tsx")).LocalDataDebugDialog;

interface Props {
  visible: boolean;
  onToggleDebugWindow: () => void;
}

/** A hidden tool that writes a record into the local backpack. Only keys open it: 9 while Ctrl, Shift and Z are held. */
export function LocalDataDebugWindow({ visible, onToggleDebugWindow }: Props) {
  useKeys({ debugWindow: ({ code, repeat }) => code === "Digit9" && !repeat && onToggleDebugWindow() });
  return visible && <LoadedDialog id="debugWindow" load={dialog} onRequestClose={onToggleDebugWindow} />;
}
