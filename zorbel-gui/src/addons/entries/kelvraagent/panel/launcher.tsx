import logo from "lucide-static/icons/bot-message-square.svg?raw";
import { type PointerEvent, useRef, useState } from "react";
import { isByPointer } from "#widgets/buttons/first-click.ts";
import { classNames } from "#widgets/class-names.ts";
import { usePointerFollower } from "#widgets/use-pointer-follower.ts";
import { Icon } from "../icon.tsx";
import { usePersistentState } from "../stores/stored.ts";
import { msg } from "../texts.ts";
import styles from "./launcher.module.css";
import { useLauncherCorner } from "./use-launcher-corner.ts";

const NAME = "KelvraAgent";
/** Pixels that a hand moves in a click. */
const SHAKE = 3;

interface Props {
  themeMode: "light" | "dark";
  isRtl: boolean;
  /** Those of the editor, if there are some. The button stands beside them at first. */
  tabs: Element | null;
  /** The agent is at work, maybe behind a closed window. */
  isBusy: boolean;
  /** The button is pressed, and will open the window when it is let go. */
  onPress: () => void;
  onOpen: () => void;
}

/** The button that opens the agent's window. It can be put anywhere. */
export function Launcher({ isBusy, isRtl, onOpen, onPress, tabs, themeMode }: Props) {
  /** How far it was moved from its corner. */
  const [position, setPosition] = usePersistentState("KELVRAAGENT_LAUNCHER_POSITION", { x: 0, y: 0 });
  const [dragged, setDragged] = useState<typeof position | null>(null);
  const wasDragged = useRef(false);
  const follow = usePointerFollower();
  const corner = useLauncherCorner(tabs, isRtl);

  /** No further than to the edges of the page, or nobody could fetch it back. */
  const onPage = ({ x, y }: typeof position) => ({
    x: Math.max(-corner.x, Math.min(x, innerWidth - corner.x - corner.width)),
    y: Math.max(-corner.y, Math.min(y, innerHeight - corner.y - corner.height)),
  });
  const shown = onPage(dragged ?? position);

  const startDrag = (event: PointerEvent) => {
    // A second finger does not take it from the first one.
    if (event.button !== 0 || (dragged && !event.isPrimary)) return;
    onPress();
    wasDragged.current = false;
    const placeAt = ({ clientX, clientY }: globalThis.PointerEvent) =>
      onPage({ x: shown.x + clientX - event.clientX, y: shown.y + clientY - event.clientY });
    const move = (at: globalThis.PointerEvent) => {
      if (Math.hypot(at.clientX - event.clientX, at.clientY - event.clientY) > SHAKE) wasDragged.current = true;
      if (wasDragged.current) setDragged(placeAt(at));
    };
    const end = (at: globalThis.PointerEvent) => {
      if (wasDragged.current) setPosition(placeAt(at));
      setDragged(null);
    };
    follow(event.pointerId, move, end, () => setDragged(null));
  };

  return (
    <button
      type="button"
      aria-label={NAME}
      className={classNames(
        styles.icon,
        themeMode === "dark" ? styles.iconDark : styles.iconLight,
        isBusy && styles.busy,
      )}
      style={{ left: corner.x + shown.x, top: corner.y + shown.y, width: corner.width, height: corner.height }}
      title={isBusy ? msg("window.working") : NAME}
      onClick={(event) => (wasDragged.current && isByPointer(event)) || onOpen()}
      onPointerDown={startDrag}
    >
      <Icon drawing={logo} />
    </button>
  );
}
