/*
 * Builds the entries of the Edit menu whose label or effect depends on the state of the editor.
 * Each function takes the menu context and returns a fresh entry, so label, dimming and action
 * come from the same snapshot. An entry therefore has to be rebuilt after a change, or its `run`
 * would repeat the old switch. Some actions go to the virtual machine and others to the store.
 */
import { defineMessages, type MessageDescriptor } from "react-intl";
import { isDesktop } from "../../lib/is-desktop.ts";
import { restoreDeletion } from "../../lib/undo/restore-deletion.ts";
import { closeEditMenu } from "../../reducers/menus.ts";
import { openUsernameModal } from "../../reducers/modals.ts";
import { setCloud } from "../../reducers/pq.ts";
import type { MenuContext, MenuEntry } from "./menu-entries.tsx";

const messages = defineMessages({
  restore: { id: "gui.menuBar.restore", defaultMessage: "Restore", description: "Nothing was deleted" },
  turboOn: { id: "gui.menuBar.turboModeOn", defaultMessage: "Turn on Turbo Mode", description: "Switch" },
  turboOff: { id: "gui.menuBar.turboModeOff", defaultMessage: "Turn off Turbo Mode", description: "Switch" },
  fastOn: { id: "pq.menuBar.60on", defaultMessage: "Turn on 60 FPS Mode", description: "Switch" },
  fastOff: { id: "pq.menuBar.60off", defaultMessage: "Turn off 60 FPS Mode", description: "Switch" },
  changeUsername: {
    id: "pq.menuBar.changeUsername",
    defaultMessage: "Change Username",
    description: "Opens a dialog",
  },
  cannotChangeWhileRunning: {
    id: "pq.changeUsername.cannotChangeWhileRunning",
    defaultMessage: "Username cannot be changed while the project is running.",
    description: "Alert",
  },
  cloudOn: { id: "pq.menuBar.cloudOn", defaultMessage: "Enable Cloud Variables", description: "Switch" },
  cloudOff: { id: "pq.menuBar.cloudOff", defaultMessage: "Disable Cloud Variables", description: "Switch" },
  cloudUnavailable: {
    id: "pq.menuBar.cloudUnavailable",
    defaultMessage: "Cloud Variables are not Available",
    description: "Stands in place of the switch",
  },
  cloudUnavailableAlert: {
    id: "pq.menuBar.cloudUnavailableAlert",
    defaultMessage: "Cannot use cloud variables, most likely because you opened the editor.",
    description: "Alert",
  },
});

/**
 * The keys are the values that `deletedItem` can take in the store; any other value gets the
 * general "Restore" label.
 */
const restoreLabels: Record<string, MessageDescriptor> = defineMessages({
  Sprite: { id: "gui.menuBar.restoreSprite", defaultMessage: "Restore Sprite", description: "Undoes a deletion" },
  Sound: { id: "gui.menuBar.restoreSound", defaultMessage: "Restore Sound", description: "Undoes a deletion" },
  Costume: { id: "gui.menuBar.restoreCostume", defaultMessage: "Restore Costume", description: "Undoes a deletion" },
});

/** Brings back what was deleted last. */
export function deletionRestorer({ store, gui }: MenuContext): MenuEntry {
  // `restoreFun` serves only to tell whether there is something to bring back; the restoring
  // itself is left to `restoreDeletion`, which gets the whole store.
  const { restoreFun, deletedItem } = gui.restoreDeletion;
  return {
    label: restoreLabels[deletedItem] ?? messages.restore,
    isDimmed: !restoreFun,
    run: () => {
      restoreDeletion(store);
      store.dispatch(closeEditMenu());
    },
  };
}

/**
 * The label offers the opposite of the present state, so "Turn off" means that the mode is on.
 */
export function turboModeToggler({ gui: { vm, vmStatus } }: MenuContext): MenuEntry {
  return {
    label: vmStatus.turbo ? messages.turboOff : messages.turboOn,
    // This changes the machine, not the store; the label follows once `vmStatus.turbo` has
    // changed.
    run: () => vm.setTurboMode(!vmStatus.turbo),
  };
}

export function framerateToggler({ gui: { vm, pq } }: MenuContext): MenuEntry {
  // Only exactly 60 counts as fast. At 45 the entry reads "Turn on" and sets 60, and the next use
  // sets 30, so the 45 is not remembered.
  const isFast = pq.framerate === 60;
  return { label: isFast ? messages.fastOff : messages.fastOn, run: () => vm.setFramerate(isFast ? 30 : 60) };
}

export function usernameChanger({ store, intl, gui }: MenuContext): MenuEntry {
  return {
    label: messages.changeUsername,
    run: () => {
      // Checked when the entry is chosen, against the snapshot it was built from. The desktop app
      // is exempt from the rule.
      if (gui.vmStatus.running && !isDesktop()) {
        alert(intl.formatMessage(messages.cannotChangeWhileRunning));
        // Leaving here keeps the dialog shut and the menu open.
        return;
      }
      store.dispatch(openUsernameModal());
      store.dispatch(closeEditMenu());
    },
  };
}

export function cloudToggler({ store, intl, gui: { mode, pq } }: MenuContext): MenuEntry {
  // In a browser the cloud is for players: whoever has seen the editor could have changed the project.
  const canUseCloudVariables = isDesktop() || !mode.hasEverEnteredEditor;
  // The entry stays in the list with an explanation instead of vanishing, and its `run` never
  // touches the cloud setting.
  if (!canUseCloudVariables) {
    return {
      label: messages.cloudUnavailable,
      isDimmed: true,
      run: () => alert(intl.formatMessage(messages.cloudUnavailableAlert)),
    };
  }
  return {
    label: pq.cloud ? messages.cloudOff : messages.cloudOn,
    // Writes the opposite of the value the label was made from, so label and effect cannot
    // disagree.
    run: () => store.dispatch(setCloud(!pq.cloud)),
  };
}
