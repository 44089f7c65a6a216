/*
 * Shows the branch controls and the commit controls of a project that has a history. Field values
 * and lists come from the window's props, and edits go straight back through its handlers; the
 * only state held here is which branch is picked for deletion. Deleting the repository or a branch
 * goes through onAsk first, so the handler runs after the user confirms. Checking out, committing,
 * undoing and restoring call their handlers directly.
 */
import { useState } from "react";
import { useIntl } from "react-intl";
import { GitButton, GitField, GitSelect, Section } from "./controls.tsx";
import styles from "./git-modal.module.css";
import type { GitModalProps } from "./git-modal.tsx";
import { messages } from "./messages.ts";

/**
 * A finished message and the action to run if the user agrees; cancelling drops both. It has to
 * remain an object: GitModal passes its state setter as onAsk, and React would call a bare
 * function as an updater instead of storing it.
 */
export interface Question {
  message: string;
  run: () => void;
}

interface Props extends GitModalProps {
  /** Asks before something is deleted. */
  onAsk: (question: Question) => void;
}

export function BranchSection(props: Props) {
  const { branches, busy, commits, currentBranch, newBranchName, onAsk } = props;
  // Until the repository was read, nobody knows.
  const isDetached = commits.length > 0 && !currentBranch;
  // While no branch is current, nothing is filtered out, and each branch can be picked for
  // deletion.
  const others = branches.filter((name) => name !== currentBranch);
  const intl = useIntl();
  // Holds the last pick, which may be out of date, so the value below is checked against the list
  // on each render. With main current and a and b as the others, picking b and deleting it leaves
  // "b" here, but the selection falls back to a. No reset is needed after a deletion or a
  // checkout.
  const [chosen, setChosen] = useState("");
  // The current branch cannot be deleted, so one of the others is offered.
  const deleted = others.includes(chosen) ? chosen : (others[0] ?? "");
  return (
    <Section
      actions={
        <>
          <GitButton disabled={busy} label={messages.refresh} onClick={props.onRefresh} />
          <GitButton
            disabled={busy}
            kind="danger"
            label={messages.deleteRepo}
            onClick={() => onAsk({ message: intl.formatMessage(messages.confirmDeleteRepo), run: props.onDeleteRepo })}
          />
        </>
      }
      title={messages.branch}
    >
      <GitSelect disabled={busy} label={messages.branch} value={currentBranch ?? ""} onChange={props.onCheckoutBranch}>
        {isDetached && <option value="">{intl.formatMessage(messages.detached)}</option>}
        {branches.map((name) => (
          <option key={name}>{name}</option>
        ))}
      </GitSelect>
      <div className={styles.row}>
        <GitField
          disabled={busy}
          isLeftToRight
          label={messages.newBranch}
          value={newBranchName}
          onEnter={newBranchName.trim() !== "" && props.onCreateBranch}
          onChange={props.onChangeNewBranchName}
        />
        <GitButton
          disabled={busy || !newBranchName.trim()}
          label={messages.createBranch}
          onClick={props.onCreateBranch}
        />
      </div>
      {others.length > 0 && (
        <div className={styles.row}>
          <GitSelect
            disabled={busy}
            label={messages.deleteBranch}
            value={deleted}
            onChange={({ target }) => setChosen(target.value)}
          >
            {others.map((name) => (
              <option key={name}>{name}</option>
            ))}
          </GitSelect>
          <GitButton
            disabled={busy}
            kind="danger"
            label={messages.deleteBranch}
            onClick={() =>
              onAsk({
                message: intl.formatMessage(messages.confirmDeleteBranch, { ref: deleted }),
                // Keeps the name from the render in which the button was clicked. The branch
                // deleted is thus the one named in the message, even if the selection changes
                // while the question is open.
                run: () => props.onDeleteBranch(deleted),
              })
            }
          />
        </div>
      )}
    </Section>
  );
}

/**
 * A message of nothing but spaces counts as empty, both for the button and for Enter, which gets
 * false in place of a handler. In the list, a commit shows the first seven characters of its oid
 * and the first line of its message: "Fix jump\n\nDetails" appears as "Fix jump". Restore and
 * Download still pass the full oid, since the short form is only for display. The bdi element
 * keeps a message's writing direction from disturbing the row around it.
 */
export function CommitSections(props: GitModalProps) {
  const { authorEmail, authorName, busy, canUndoCommit, commitMessage, commits } = props;
  return (
    <>
      <Section title={messages.author}>
        <div className={styles.row}>
          <GitField
            disabled={busy}
            label={messages.authorName}
            value={authorName}
            onChange={props.onChangeAuthorName}
          />
          <GitField
            disabled={busy}
            isLeftToRight
            label={messages.authorEmail}
            value={authorEmail}
            onChange={props.onChangeAuthorEmail}
          />
        </div>
      </Section>
      <Section title={messages.commit}>
        <div className={styles.row}>
          <GitField
            disabled={busy}
            label={messages.commitMessage}
            spellCheck
            value={commitMessage}
            onEnter={commitMessage.trim() !== "" && props.onCommit}
            onChange={props.onChangeCommitMessage}
          />
          <GitButton
            disabled={busy || !commitMessage.trim()}
            kind="primary"
            label={messages.commitButton}
            onClick={props.onCommit}
          />
          <GitButton disabled={busy || !canUndoCommit} label={messages.undoCommit} onClick={props.onUndoCommit} />
        </div>
      </Section>
      <Section title={messages.recent}>
        <ul className={styles.commits}>
          {commits.map(({ message, oid }) => (
            <li className={styles.listItem} key={oid}>
              <code>{oid.slice(0, 7)}</code>
              <bdi className={styles.commitMessage}>{message.split("\n")[0]}</bdi>
              <GitButton
                disabled={busy}
                label={messages.restoreCommit}
                small
                onClick={() => props.onRestoreCommit(oid)}
              />
              <GitButton
                disabled={busy}
                label={messages.downloadCommit}
                small
                onClick={() => props.onDownloadCommit(oid)}
              />
            </li>
          ))}
        </ul>
      </Section>
    </>
  );
}
