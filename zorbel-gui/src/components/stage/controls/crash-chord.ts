const MODIFIERS = new Set(["Control", "Meta", "Shift", "Alt"]);

/**
 * Calls back when Z and 0 are held together with Ctrl or Cmd, Shift and Alt: a way to try what happens when the editor
 * fails. Returns how to stop listening.
 */
export function watchCrashChord(handleChord: () => void): () => void {
  const held = new Set<string>();
  const handleKeyDown = (event: KeyboardEvent) => {
    held.add(event.key.toLowerCase());
    const withModifiers = (event.ctrlKey || event.metaKey) && event.shiftKey && event.altKey;
    if (!withModifiers || !held.has("z") || !held.has("0")) return;
    event.preventDefault();
    handleChord();
  };
  const handleKeyUp = ({ key }: KeyboardEvent) => {
    // Letters that come up while Cmd is down are not reported everywhere, so no key outlives a modifier.
    if (MODIFIERS.has(key)) held.clear();
    else held.delete(key.toLowerCase());
  };
  const handleBlur = () => held.clear();
  document.addEventListener("keydown", handleKeyDown);
  document.addEventListener("keyup", handleKeyUp);
  window.addEventListener("blur", handleBlur);
  return () => {
    document.removeEventListener("keydown", handleKeyDown);
    document.removeEventListener("keyup", handleKeyUp);
    window.removeEventListener("blur", handleBlur);
  };
}
