import playSvg from "lucide-static/icons/play.svg?raw";
import stopSvg from "lucide-static/icons/square.svg?raw";
import { type MouseEvent, useEffect, useRef } from "react";
import { defineMessages, useIntl } from "react-intl";
import { RoundButton } from "#widgets/buttons/round-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { filled, whiteIcon } from "#widgets/icons/index.ts";
import styles from "./play-button.module.css";

const messages = defineMessages({
  play: { id: "gui.playButton.play", defaultMessage: "Play", description: "Plays a sound of the library" },
  stop: { id: "gui.playButton.stop", defaultMessage: "Stop", description: "Stops a sound of the library" },
});

const icons = { play: whiteIcon(filled(playSvg)), stop: whiteIcon(filled(stopSvg)) };

interface Props {
  className?: string;
  isPlaying: boolean;
  onPlay: () => void;
  onStop: () => void;
}

/** Lets a sound be heard while the pointer is over it. A touch begins it and lets it play to its end. */
export function PlayButton({ className, isPlaying, onPlay, onStop }: Props) {
  const button = useRef<HTMLButtonElement>(null);
  const touchStarted = useRef(false);
  if (!isPlaying) touchStarted.current = false;
  const toggle = useRef((_byTouch: boolean) => {});
  toggle.current = (byTouch) => {
    if (isPlaying) {
      touchStarted.current = false;
      onStop();
    } else {
      onPlay();
      touchStarted.current = byTouch;
    }
  };

  // A native listener: those of the framework are passive, and the touch would count as a click on the card too.
  useEffect(() => {
    const handleTouchStart = (event: TouchEvent) => {
      event.preventDefault();
      toggle.current(true);
    };
    const element = button.current!;
    element.addEventListener("touchstart", handleTouchStart, { passive: false });
    return () => element.removeEventListener("touchstart", handleTouchStart);
  }, []);

  const handleClick = (event: MouseEvent) => {
    event.stopPropagation();
    // Presses of the pointer have done their work already; those of the keyboard come only as clicks.
    if (event.detail === 0) toggle.current(false);
  };
  const label = useIntl().formatMessage(isPlaying ? messages.stop : messages.play);
  return (
    <RoundButton
      aria-label={label}
      className={classNames(styles.playButton, className)}
      ref={button}
      title={label}
      onClick={handleClick}
      onMouseDown={(event) => {
        event.preventDefault();
        toggle.current(false);
      }}
      onMouseEnter={() => {
        if (!isPlaying) onPlay();
      }}
      onMouseLeave={() => {
        if (isPlaying && !touchStarted.current) onStop();
      }}
    >
      <img alt="" className={styles.playIcon} draggable={false} src={isPlaying ? icons.stop : icons.play} />
    </RoundButton>
  );
}
