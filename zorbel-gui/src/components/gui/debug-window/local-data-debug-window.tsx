import { useEffect } from "react";
import { LoadedDialog } from "#widgets/on-demand/loaded-dialog.tsx";

const dialog = async () => (await import("./local-data-debug-dialog.tsx")).LocalDataDebugDialog;

interface Props {
  visible: boolean;
  onToggleDebugWindow: () => void;
}

/** A hidden tool that writes a record into the local backpack. Only keys open it: 9 while Ctrl, Shift and Z are held. */
export function LocalDataDebugWindow({ visible, onToggleDebugWindow }: Props) {
  useEffect(() => {
    let isArmed = false;
    const handleKeyDown = (event: KeyboardEvent) => {
      if (!(event.ctrlKey || event.metaKey) || !event.shiftKey || event.repeat) return;
      // The code area does its own work with this key.
      if (event.key.toLowerCase() === "z") isArmed = true;
      if (!isArmed || event.code !== "Digit9") return;
      event.preventDefault();
      event.stopPropagation();
      isArmed = false;
      onToggleDebugWindow();
    };
    const handleKeyUp = ({ key, code }: KeyboardEvent) => {
      if (key.toLowerCase() === "z" || code === "KeyZ" || code === "Digit9") isArmed = false;
    };
    // Before all others: some keep the keys that they use to themselves.
    document.addEventListener("keydown", handleKeyDown, true);
    document.addEventListener("keyup", handleKeyUp, true);
    return () => {
      document.removeEventListener("keydown", handleKeyDown, true);
      document.removeEventListener("keyup", handleKeyUp, true);
    };
  }, [onToggleDebugWindow]);
  return visible && <LoadedDialog id="debugWindow" load={dialog} onRequestClose={onToggleDebugWindow} />;
}
