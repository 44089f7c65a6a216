import { useSession } from "../../session/session.ts";
import { shouldShowRedo, shouldShowUndo } from "../../store/undo.ts";
import { usePaint } from "../../store/use-paint.ts";
import { PaintButton } from "../widgets/paint-button.tsx";

/** What is at hand with every tool. */
export function FixedTools() {
  const session = useSession();
  const undo = usePaint((paint) => paint.undo);
  return (
    <>
      <PaintButton disabled={!shouldShowUndo(undo)} onClick={session.onUndo}>
        Undo
      </PaintButton>
      <PaintButton disabled={!shouldShowRedo(undo)} onClick={session.onRedo}>
        Redo
      </PaintButton>
    </>
  );
}
