/*
 * Holds the answers to a question for a name, while VariablePromptView draws the fields. Props
 * that are not needed here go through to the view, and its events come back to change the name,
 * the scope or the cloud choice. Enter and the OK button both end in handleOk, which hands the
 * present answers to onOk.
 */
import { type ChangeEvent, type KeyboardEvent, useState } from "react";
import type { Variable } from "#block-kit/variables.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { CLOUD_VARIABLE_WARNING_LIMIT } from "../../../lib/cloud-limits.ts";
import { type PromptQuestion, VariablePromptView } from "./variable-prompt-view.tsx";

export interface VariableOptions {
  scope: "global" | "local";
  isCloud: boolean;
}

interface Props extends PromptQuestion {
  /**
   * Goes to the view alone and is never copied into the name that onOk receives.
   */
  defaultValue?: string;
  /** One that is there already. */
  variable?: Pick<Variable, "isLocal" | "isCloud">;
  /**
   * Without it no cloud variable can be added, unless the given variable is one already.
   */
  vm?: VirtualMachine;
  onOk: (name: string, options: VariableOptions) => void;
}

/** Asks for the name of a new variable, list or message, and whom it is for. */
export function VariablePrompt({ defaultValue = "", onOk, variable, vm, ...props }: Props) {
  // Empty until the user types: whoever confirms the old name unchanged renames nothing.
  const [name, setName] = useState("");
  // With no variable given this is true, so a new one starts out for all sprites.
  const [globalSelected, setGlobalSelected] = useState(!variable?.isLocal);
  const [cloudSelected, setCloudSelected] = useState(variable?.isCloud ?? false);
  // Asked once, when the prompt opens, so the answers stay the same while it is open. A count
  // equal to the limit is no longer safe, and a variable that is in the cloud already passes both
  // tests whatever the count.
  const [cloud] = useState(() => ({
    canAdd: variable?.isCloud || (vm?.runtime.canAddCloudVariable() ?? false),
    isSafe: variable?.isCloud || (vm ? vm.runtime.getNumberOfCloudVariables() < CLOUD_VARIABLE_WARNING_LIMIT : false),
  }));

  const handleOk = () => onOk(name, { scope: globalSelected ? "global" : "local", isCloud: cloudSelected });
  const handleCloudChange = (event: ChangeEvent<HTMLInputElement>) => {
    if (!props.showCloudOption) return;
    // Unticking leaves the scope global; it does not bring back an earlier local choice.
    setCloudSelected(event.target.checked);
    // A cloud variable is always for all sprites.
    if (event.target.checked) setGlobalSelected(true);
  };

  return (
    <VariablePromptView
      {...props}
      canAddCloudVariable={cloud.canAdd}
      cloudSelected={cloudSelected}
      defaultValue={defaultValue}
      globalSelected={globalSelected}
      hasTyped={name !== ""}
      isAddingCloudVariableZorbelSafe={cloud.isSafe}
      onChange={(event: ChangeEvent<HTMLInputElement>) => setName(event.target.value)}
      onCloudChange={handleCloudChange}
      onKeyDown={(event: KeyboardEvent) => {
        // While an input method is composing, Enter accepts the suggested characters and must not
        // confirm a half-written name.
        if (event.key === "Enter" && !event.nativeEvent.isComposing) handleOk();
      }}
      onOk={handleOk}
      onScopeChange={(event: ChangeEvent<HTMLInputElement>) => setGlobalSelected(event.target.value === "global")}
    />
  );
}
