/*
 * Turns an entry of the switch table into a checkbox with help, and puts a link into that help if
 * the entry takes a value of one's own. The state is read through the entry's isOn and changed
 * through its set, so the row keeps no copy.
 */
import { FormattedMessage, useIntl } from "react-intl";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { BooleanSetting } from "./boolean-setting.tsx";
import styles from "./settings-modal.module.css";
import type { CustomValue, Switch } from "./switches.ts";

/** Draws a row of the table of switches. */
export function SwitchSetting({ setting }: { setting: Switch }) {
  const { custom, help, label, slug } = setting;
  const store = useEditorStore();
  const value = useEditorState((state) => setting.isOn(state.zorbelGui));
  // The key must equal the placeholder in the help text: "customFramerate" fills
  // {customFramerate}.
  const values = custom && { [custom.name]: <CustomValueLink {...custom} /> };
  return (
    <BooleanSetting
      help={<FormattedMessage {...help} values={values} />}
      label={<FormattedMessage {...label} />}
      slug={slug}
      value={value}
      onChange={(event) => setting.set(event.target.checked, store)}
    />
  );
}

function CustomValueLink({ get, link, question, set }: CustomValue) {
  const store = useEditorStore();
  const intl = useIntl();
  const ask = async () => {
    // The host's question gives a promise. The answer counts even if the dialog has been closed meanwhile.
    const answer = await prompt(intl.formatMessage(question), String(get(store.getState().zorbelGui)));
    // A cancelled question gives null, which becomes "" and then NaN, so nothing is set. "45 fps"
    // gives 45.
    const value = Number.parseFloat(answer ?? "");
    // Also turns away "Infinity", which parses as a number. Zero and negative numbers pass.
    if (Number.isFinite(value)) set(value, store);
  };
  return (
    <button className={styles.customValue} type="button" onClick={ask}>
      <FormattedMessage {...link} />
    </button>
  );
}
