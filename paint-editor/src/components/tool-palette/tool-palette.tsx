import { modesForFormat } from "../../modes/index.ts";
import { useSession } from "../../session/session.ts";
import { usePaint } from "../../store/use-paint.ts";
import { PaintButton } from "../widgets/paint-button.tsx";

/** The tools of the costume's kind. */
export function ToolPalette({ className }: { className?: string }) {
  const session = useSession();
  const format = usePaint((paint) => paint.format);
  const current = usePaint((paint) => paint.mode);
  return (
    <div className={className}>
      {modesForFormat(format).map(({ mode }) => (
        <PaintButton highlighted={mode === current} key={mode} onClick={() => session.changeMode(mode)}>
          {mode}
        </PaintButton>
      ))}
    </div>
  );
}
