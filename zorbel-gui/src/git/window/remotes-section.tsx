/*
 * Draws the part of a git window that lists, adds and removes remotes, and from which a pull or a
 * push starts. The components hold no state: values come in through `GitModalProps`, and edits and
 * presses go out through its callbacks. `RemotesSection` hands its whole props on to
 * `PullAndPush`, which hands them on to `AuthFields`, so all three read the same values. While
 * `busy` is set, every field, choice and button here is disabled.
 */
import { FormattedMessage, useIntl } from "react-intl";
import { Checkbox } from "#widgets/fields/checkbox.tsx";
import { GitButton, GitField, GitSelect, Section } from "./controls.tsx";
import styles from "./git-modal.module.css";
import type { GitModalProps } from "./git-modal.tsx";
import { messages } from "./messages.ts";

/** Name, token and the way to the server. */
export function AuthFields(props: GitModalProps) {
  const { authToken, authUsername, busy, disableCorsProxy } = props;
  // Focus events bubble in React, so the one handler on the row hears both the name and the token
  // field. The checkbox stands outside that row and does not call it.
  return (
    <>
      <div className={styles.row} onFocus={props.onFocusAuth}>
        <GitField
          disabled={busy}
          isLeftToRight
          label={messages.username}
          value={authUsername}
          onChange={props.onChangeAuthUsername}
        />
        <GitField
          // Browsers offer to fill in the password of the page itself, which has none.
          autoComplete="new-password"
          disabled={busy}
          isLeftToRight
          label={messages.token}
          type="password"
          value={authToken}
          onChange={props.onChangeAuthToken}
        />
      </div>
      <label className={styles.checkRow}>
        <Checkbox checked={disableCorsProxy} disabled={busy} onChange={props.onChangeDisableCorsProxy} />
        <FormattedMessage {...messages.disableCorsProxy} />
      </label>
    </>
  );
}

/**
 * A remote can be added with Enter in the address field or with the button, and both ask for a
 * name and an address that are not empty. Names serve as list keys and as the argument for
 * removal, so they must be unique.
 */
export function RemotesSection(props: GitModalProps) {
  const { busy, remoteName, remotes, remoteUrl } = props;
  // The list is guarded by `remotes.length > 0` and not by the bare length, because React would
  // print a 0.
  return (
    <Section title={messages.remotes}>
      <div className={styles.row}>
        <GitField
          disabled={busy}
          isLeftToRight
          label={messages.remoteName}
          value={remoteName}
          onChange={props.onChangeRemoteName}
        />
        <GitField
          disabled={busy}
          isLeftToRight
          label={messages.remoteUrl}
          value={remoteUrl}
          onEnter={remoteName !== "" && remoteUrl !== "" && props.onAddRemote}
          onChange={props.onChangeRemoteUrl}
        />
        <GitButton
          disabled={busy || !remoteName || !remoteUrl}
          label={messages.addRemote}
          onClick={props.onAddRemote}
        />
      </div>
      {remotes.length > 0 && (
        <ul className={styles.list}>
          {remotes.map(({ name, url }) => (
            <li className={styles.listItem} key={name}>
              <bdi className={styles.remoteName}>{name}</bdi>
              <bdi className={styles.remoteUrl} dir="ltr">
                {url}
              </bdi>
              <GitButton
                disabled={busy}
                kind="danger"
                label={messages.deleteRemote}
                small
                onClick={() => props.onRemoveRemote(name)}
              />
            </li>
          ))}
        </ul>
      )}
      <PullAndPush {...props} />
    </Section>
  );
}

/**
 * Pull asks for less than push: a typed address will do in place of a chosen remote. With
 * `pushRemote` "", some `remoteUrl` and `pushBranch` "main", pull is enabled and push is not.
 */
function PullAndPush(props: GitModalProps) {
  const { branches, busy, pushBranch, pushRemote, remotes, remoteUrl } = props;
  const intl = useIntl();
  // An option without a `value` gives its text as the value. A `pushBranch` that is not among
  // `branches` gets an option of its own, or the select could not show it: with no branches and
  // "main", the choices are the empty one and "main".
  return (
    <>
      <h3 className={styles.title}>
        <FormattedMessage {...messages.push} />
      </h3>
      <p className={styles.help}>
        <FormattedMessage {...messages.authHelp} />
      </p>
      <AuthFields {...props} />
      <div className={styles.row}>
        <GitSelect disabled={busy} label={messages.selectRemote} value={pushRemote} onChange={props.onChangePushRemote}>
          <option value="">{intl.formatMessage(messages.selectRemote)}</option>
          {remotes.map(({ name }) => (
            <option key={name}>{name}</option>
          ))}
        </GitSelect>
        <GitSelect disabled={busy} label={messages.selectBranch} value={pushBranch} onChange={props.onChangePushBranch}>
          <option value="">{intl.formatMessage(messages.selectBranch)}</option>
          {pushBranch && !branches.includes(pushBranch) && <option>{pushBranch}</option>}
          {branches.map((name) => (
            <option key={name}>{name}</option>
          ))}
        </GitSelect>
        <GitButton
          disabled={busy || !(pushRemote || remoteUrl) || !pushBranch}
          label={messages.pullButton}
          onClick={props.onPull}
        />
        <GitButton
          disabled={busy || !pushRemote || !pushBranch}
          kind="primary"
          label={messages.pushButton}
          onClick={props.onPush}
        />
      </div>
    </>
  );
}
