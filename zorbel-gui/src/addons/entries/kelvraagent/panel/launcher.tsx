import logo from "lucide-static/icons/bot-message-square.svg?raw";
import { type PointerEvent, useRef, useState } from "react";
import { classNames } from "#widgets/class-names.ts";
import { usePointerFollower } from "#widgets/use-pointer-follower.ts";
import { Icon } from "../icon.tsx";
import { usePersistentState } from "../stores/stored.ts";
import styles from "./launcher.module.css";

const NAME = "KelvraAgent";
/** Pixels that a hand moves in a click. */
const SHAKE = 3;

interface Props {
  themeMode: "light" | "dark";
  onOpen: () => void;
}

/** The button that opens the agent's window. It can be put anywhere. */
export function Launcher({ themeMode, onOpen }: Props) {
  const [position, setPosition] = usePersistentState("KELVRAAGENT_LAUNCHER_POSITION", { x: 0, y: 0 });
  const [dragged, setDragged] = useState<typeof position | null>(null);
  const wasDragged = useRef(false);
  const follow = usePointerFollower();

  const startDrag = (event: PointerEvent<HTMLElement>) => {
    if (event.button !== 0) return;
    wasDragged.current = false;
    const box = event.currentTarget.getBoundingClientRect();
    /** No further than to the edges of the page, since nobody could fetch it back. */
    const within = (moved: number, start: number, length: number, whole: number) =>
      Math.max(-start, Math.min(moved, whole - start - length));
    const placeAt = ({ clientX, clientY }: globalThis.PointerEvent) => ({
      x: position.x + within(clientX - event.clientX, box.left, box.width, innerWidth),
      y: position.y + within(clientY - event.clientY, box.top, box.height, innerHeight),
    });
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

  const { x, y } = dragged ?? position;
  return (
    <div className={styles.root} style={{ translate: `${x}px ${y}px` }}>
      <button
        type="button"
        aria-label={NAME}
        className={classNames(styles.icon, themeMode === "dark" ? styles.iconDark : styles.iconLight)}
        title={NAME}
        onClick={() => wasDragged.current || onOpen()}
        onPointerDown={startDrag}
      >
        <Icon drawing={logo} />
      </button>
    </div>
  );
}
