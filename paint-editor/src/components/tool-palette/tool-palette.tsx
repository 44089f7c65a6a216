/*
 * Draws a button for each mode that the costume's format offers and passes a click to the session.
 * The pressed look follows the mode in the store, not the click itself.
 */
import { toolIcons } from "../../icons/tool-icons.ts";
import { modesForFormat } from "../../modes/index.ts";
import { useSession } from "../../session/session.ts";
import { toolKeys } from "../../session/shortcuts.ts";
import { isBitmap } from "../../store/enums.ts";
import { usePaint } from "../../store/use-paint.ts";
import { toolLabels } from "./tool-labels.ts";
import { ToolSelectBase } from "./tool-select-base.tsx";

/** The tools of the costume's kind. */
export function ToolPalette({ className }: { className?: string }) {
  const session = useSession();
  const format = usePaint((paint) => paint.format);
  const current = usePaint((paint) => paint.mode);
  // Both kinds have modes of their own, so the letters are looked up by kind. A mode without a
  // letter shows its name alone.
  const keys = toolKeys[isBitmap(format) ? "bitmap" : "vector"];
  return (
    <div className={className}>
      {modesForFormat(format).map(({ mode }) => (
        <ToolSelectBase
          imgDescriptor={toolLabels[mode]}
          imgSrc={toolIcons[mode]}
          isSelected={mode === current}
          key={mode}
          keybinding={keys[mode]}
          onMouseDown={() => session.changeMode(mode)}
        />
      ))}
    </div>
  );
}
