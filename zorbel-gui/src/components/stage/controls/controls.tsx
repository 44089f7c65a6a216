/*
 * Shows the green flag, the stop button and the signs for turbo mode and frame rate. Clicks go
 * straight to the virtual machine, while what is displayed is read from the store, so the buttons
 * do not change that state themselves. A modifier key or a right click turns the green flag into a
 * switch for the way the project runs.
 */
import { type MouseEvent, useEffect, useState } from "react";
import { defineMessages, useIntl } from "react-intl";
import type { VirtualMachine } from "#runtime/vm.ts";
import { classNames } from "#widgets/class-names.ts";
import { refreshAddons } from "../../../lib/active-root.ts";
import { useKeys } from "../../../lib/keys.ts";
import { useEditorState } from "../../../lib/store-hooks.ts";
import styles from "./controls.module.css";
import { FramerateIndicator } from "./framerate-indicator.tsx";
import { GreenFlag, StopAll } from "./run-buttons.tsx";
import { TurboModeIndicator } from "./turbo-mode.tsx";

const messages = defineMessages({
  go: { id: "gui.controls.go", defaultMessage: "Go", description: "Title of the green flag" },
  stop: { id: "gui.controls.stop", defaultMessage: "Stop", description: "Title of the stop button" },
});

interface Props {
  className?: string;
  /** There is no room to say in words how the project runs. */
  isSmall?: boolean;
  vm: VirtualMachine;
}

/** Starts and stops the project, and tells how it runs. */
export function Controls({ className, isSmall = false, vm }: Props) {
  const intl = useIntl();
  const { running: projectRunning, started: isStarted, turbo } = useEditorState((state) => state.zorbelGui.vmStatus);
  const framerate = useEditorState((state) => state.zorbelGui.pq.framerate);
  // The key chord only sets this flag, and the error is thrown in the next render: React's error
  // boundaries do not catch what an event handler throws.
  const [shouldCrash, setShouldCrash] = useState(false);
  useKeys({ crash: () => setShouldCrash(true) });
  // Full screen has controls of its own, into which add-ons put theirs.
  useEffect(refreshAddons, []);
  if (shouldCrash) throw new Error("Crashed on request: Z and 0 were held with all modifiers.");

  // Serves left and right clicks alike; `preventDefault` keeps the browser's own menu closed.
  const handleGreenFlagClick = (event: MouseEvent) => {
    event.preventDefault();
    const isContextMenu = event.type === "contextmenu";
    if (event.shiftKey || event.altKey || isContextMenu) {
      if (event.shiftKey) vm.setTurboMode(!turbo);
      // From 30 it goes to 60, and from any other rate, such as 45, back to 30. With Shift and Alt
      // both held, turbo mode is switched too. Neither runs the project.
      if (event.altKey || isContextMenu) vm.setFramerate(framerate === 30 ? 60 : 30);
      return;
    }
    // The first click has to start the machine before the flag is sent; later ones only send the
    // flag.
    if (!isStarted) vm.start();
    vm.greenFlag();
  };
  const handleStopAllClick = (event: MouseEvent) => {
    event.preventDefault();
    vm.stopAll();
  };

  const active = projectRunning && isStarted;
  // Leaving out `wordsClass` makes both indicators show their signs alone.
  const indicator = { signClass: styles.sign, wordsClass: isSmall ? undefined : styles.words };
  return (
    <div className={classNames(styles.controlsContainer, isSmall && styles.isSmall, className)}>
      <GreenFlag active={active} title={intl.formatMessage(messages.go)} onClick={handleGreenFlagClick} />
      <StopAll
        active={active}
        className={styles.stop}
        title={intl.formatMessage(messages.stop)}
        onClick={handleStopAllClick}
      />
      {turbo && <TurboModeIndicator {...indicator} />}
      <FramerateIndicator {...indicator} />
    </div>
  );
}
