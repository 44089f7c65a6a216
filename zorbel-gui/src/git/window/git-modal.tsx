/*
 * Draws the git window from props alone: state values come in, and every action goes out through a
 * handler in the same props. While initialized is false, StartSection takes the place of the
 * branch, commit and remote sections, so no history controls appear before there is a history. The
 * one state kept here is the pending question: BranchSection hands one over through onAsk, and a
 * ConfirmBox runs or drops it. Progress and errors stand above the sections and pass through
 * inLanguage, since they arrive as plain English text.
 */
import { useState } from "react";
import { FormattedMessage, useIntl } from "react-intl";
import type { VirtualMachine } from "#runtime/vm.ts";
import { Modal } from "#widgets/dialogs/modal.tsx";
import { setGitLanguage } from "../messages.ts";
import { ConfirmBox } from "./confirm-box.tsx";
import { GitButton, GitField, Section } from "./controls.tsx";
import { describeConflicts } from "./describe-conflicts.ts";
import styles from "./git-modal.module.css";
import type { GitWindowHandlers } from "./git-modal-container.tsx";
import { inLanguage } from "./git-texts.ts";
import { BranchSection, CommitSections, type Question } from "./history-sections.tsx";
import { messages } from "./messages.ts";
import { AuthFields, RemotesSection } from "./remotes-section.tsx";
import type { GitWindowState } from "./state.ts";

export interface GitModalProps extends GitWindowState, GitWindowHandlers {
  canUndoCommit: boolean;
  vm: VirtualMachine;
}

/** The git window: the project's versions, its branches, and the code hosts that it is shared with. */
export function GitModal(props: GitModalProps) {
  const intl = useIntl();
  // What operations report is in the window's language.
  setGitLanguage(intl);
  // Null means that nothing is being asked. The setter itself goes to BranchSection as onAsk, so a
  // second question would replace the first.
  const [question, setQuestion] = useState<Question | null>(null);
  const { busy, conflicts, error, initialized, onClose, vm } = props;
  // The conflict box and the question box depend on separate values, so neither hides the other.
  // The conflict box has no state here: it stays until the handlers' owner clears conflicts.
  return (
    <Modal
      className={styles.modalContent}
      contentLabel={intl.formatMessage(messages.title)}
      holdsWork={props.commitMessage !== ""}
      id="gitModal"
      onRequestClose={onClose}
    >
      <div className={styles.body}>
        {busy && <BusyBox {...props} />}
        {error && (
          <p className={styles.error} dir="auto" role="alert">
            {inLanguage(error)}
          </p>
        )}
        {initialized ? (
          <>
            <BranchSection {...props} onAsk={setQuestion} />
            <CommitSections {...props} />
            <RemotesSection {...props} />
          </>
        ) : (
          <StartSection {...props} />
        )}
      </div>
      {conflicts && (
        <ConfirmBox
          busy={busy}
          confirm={messages.keepBoth}
          message={describeConflicts(conflicts, intl, vm)}
          onCancel={props.onLeaveConflicts}
          onConfirm={props.onKeepBoth}
        />
      )}
      {question && (
        <ConfirmBox
          busy={busy}
          message={question.message}
          onCancel={() => setQuestion(null)}
          onConfirm={() => {
            // The action starts before the question is cleared, so if it throws at once, the
            // question stays open. Nothing waits for its result; longer work shows through busy
            // and busyMessage.
            question.run();
            setQuestion(null);
          }}
        />
      )}
    </Modal>
  );
}

function BusyBox({ busyMessage, busyProgress }: GitModalProps) {
  // busyProgress is a fraction of one: 0.426 becomes 43. Null means that the extent is unknown,
  // which leaves out both number and bar, whereas 0 still shows "0%" and an empty bar. Hence the
  // tests against null below, not for truth.
  const percentage = busyProgress === null ? null : Math.round(busyProgress * 100);
  return (
    <div className={styles.busyPlace} role="status">
      <div className={styles.busy}>
        <div className={styles.busyText}>
          <span>{inLanguage(busyMessage ?? "Working…")}</span>
          {percentage !== null && <span>{percentage}%</span>}
        </div>
        {percentage !== null && (
          <div className={styles.track}>
            <div className={styles.fill} style={{ width: `${percentage}%` }} />
          </div>
        )}
      </div>
    </div>
  );
}

/** A project without a history gets a new one, or that of a remote. */
function StartSection(props: GitModalProps) {
  const { busy, pushBranch, remoteUrl } = props;
  // Initializing needs no input, but pulling needs both an address and a branch. The "main" in the
  // branch field is only a placeholder: while pushBranch is empty, the Pull button stays disabled.
  return (
    <Section
      actions={
        <span className={styles.help}>
          <FormattedMessage {...messages.notInitialized} />
        </span>
      }
      title={messages.repo}
    >
      <div className={styles.endRow}>
        <GitButton disabled={busy} kind="primary" label={messages.init} onClick={props.onInit} />
      </div>
      <div className={styles.row}>
        <GitField
          disabled={busy}
          isLeftToRight
          label={messages.remoteUrl}
          value={remoteUrl}
          onChange={props.onChangeRemoteUrl}
        />
        <GitField
          disabled={busy}
          isLeftToRight
          label={messages.branch}
          placeholder="main"
          value={pushBranch}
          onChange={props.onChangePushBranch}
        />
      </div>
      <AuthFields {...props} />
      <div className={styles.endRow}>
        <GitButton
          disabled={busy || !remoteUrl || !pushBranch}
          kind="primary"
          label={messages.pullButton}
          onClick={props.onPull}
        />
      </div>
    </Section>
  );
}
