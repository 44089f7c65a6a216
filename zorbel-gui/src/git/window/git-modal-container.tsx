import { type ChangeEvent, Component } from "react";
import { addresses } from "#distribution/product.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { askBeforeLeaving } from "#widgets/ask-before-leaving.ts";
import { roomHooks } from "../../lib/editor-hooks/room.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { closeGitModal } from "../../reducers/modals.ts";
import {
  type Author,
  defaultAuthor,
  fetchGithubAuthor,
  getStoredGitAuthor,
  getStoredGithubAuthor,
  githubNoreplyEmail,
  setStoredGithubAuthor,
} from "../authors.ts";
import { readRemoteAuth, splitRemoteUrl, storeRemoteAuth } from "../credentials.ts";
import { exclusively } from "../exclusive.ts";
import { ConflictError } from "../merge/conflicts.ts";
import type { GitProgressEvent } from "../messages.ts";
import type { Connection } from "../operations/connection.ts";
import { reasonOf, withHistory } from "../operations/history.ts";
import { readRepositoryState } from "../operations/read-state.ts";
import { type GitAction, gitActions } from "./actions.ts";
import { GitModal } from "./git-modal.tsx";
import { type GitWindowState, initialState } from "./state.ts";

/** Progress is shown at most so often, in milliseconds. */
const LEAST_BETWEEN_REPORTS = 100;
/** The code host refuses those who ask too often, so it is asked when no key was pressed for so many milliseconds. */
const TYPING_PAUSE = 600;

const NOT_FOR_GUESTS =
  "Everybody in this room works on the host's project. Only the host can put another version in its place.";

type TextField = {
  [Name in keyof GitWindowState]: GitWindowState[Name] extends string ? Name : never;
}[keyof GitWindowState];
type FieldEvent = ChangeEvent<HTMLInputElement | HTMLSelectElement>;

/** Where pull and push go: to the chosen remote, without one to the address that is typed. */
function getRemoteUrl({ pushRemote, remotes, remoteUrl }: GitWindowState): string {
  return remotes.find(({ name }) => name === pushRemote)?.url ?? splitRemoteUrl(remoteUrl).url;
}

const isSameServer = (a: string, b: string): boolean =>
  URL.canParse(a) && URL.canParse(b) && new URL(a).origin === new URL(b).origin;

/** Name and token are meant for it. Until there is an address, they wait for one. */
function forChosenRemote(state: GitWindowState): Pick<GitWindowState, "authUrl"> {
  const url = getRemoteUrl(state);
  return { authUrl: URL.canParse(url) ? url : "" };
}

const filledFields = ({ authToken, authUsername }: GitWindowState): number =>
  [authUsername, authToken].filter(Boolean).length;

interface Props {
  vm: VirtualMachine;
  onClose: () => void;
}

/** The state of the git window, and all that its controls do. */
class GitWindow extends Component<Props, GitWindowState> {
  override state = initialState(getStoredGithubAuthor() ?? getStoredGitAuthor());
  private lastReport = 0;
  /** The latest look-ups. Answers to earlier ones are out of date. */
  private authRequest = 0;
  private authorRequest = 0;
  /** Name and token as they were before the user began to clear them. */
  private fullAuth: GitWindowState | null = null;
  /** Where the user was before the controls were switched off. */
  private focused: Element | null = null;

  private close = (): void => {};
  private closed = new Promise<void>((resolve) => {
    this.close = resolve;
  });

  override componentWillUnmount(): void {
    this.close();
  }

  override componentDidMount(): void {
    void this.handleRefresh();
  }

  override componentDidUpdate(_: Props, before: GitWindowState): void {
    if (!before.busy || this.state.busy) return;
    const { focused } = this;
    // Whoever has gone to the close button stays there.
    if (focused instanceof HTMLElement && document.activeElement?.contains(focused)) focused.focus();
  }

  // The repository

  private begin(busyMessage: string, busyProgress: number | null = null): void {
    if (!this.state.busy) this.focused = document.activeElement;
    this.setState({ busy: true, busyMessage, busyProgress, error: null, conflicts: null });
  }

  private end = (): void => this.setState({ busy: false, busyMessage: null, busyProgress: null });

  handleRefresh = async (): Promise<void> => {
    this.begin("Refreshing…");
    try {
      const repository = await exclusively(readRepositoryState);
      const { remotes, branches, currentBranch } = repository;
      const find = (names: string[], wanted: (string | null)[]) => wanted.find((name) => name && names.includes(name));
      await this.change(({ pushRemote, pushBranch }) => {
        const names = remotes.map(({ name }) => name);
        return {
          ...repository,
          pushRemote: find(names, [pushRemote, "origin"]) ?? names[0] ?? "",
          pushBranch: find(branches, [pushBranch, currentBranch]) ?? branches[0] ?? (pushBranch || "main"),
        };
      });
      await this.loadAuth({ isRefresh: true });
    } catch (error) {
      this.setState({ error: reasonOf(error) });
    } finally {
      this.end();
    }
  };

  private async perform<Argument>(action: GitAction<Argument>, argument: Argument): Promise<void> {
    const { vm } = this.props;
    const { state } = this;
    if (state.busy) return;
    const problem = action.replacesProject && roomHooks.isGuest() ? NOT_FOR_GUESTS : action.check?.(state);
    if (problem) return this.setState({ error: problem });
    this.begin(action.busyMessage, action.hasProgress ? 0 : null);
    // A commit or a push would end half-way, without a word.
    const stopAsking = askBeforeLeaving();
    try {
      const context = {
        vm,
        state,
        author: this.getAuthor(),
        onProgress: this.handleGitProgress,
        connect: this.connect,
      };
      const run = () => withHistory(vm, () => action.run(context, argument));
      await (action.waitsForServer ? run() : exclusively(run));
      if (action.after) await this.change((current) => action.after!(current, argument));
      if (!action.changesNothing) await this.handleRefresh();
    } catch (error) {
      if (error instanceof ConflictError) this.setState({ conflicts: error.conflicts });
      else this.setState({ error: (action.failure ?? "") + reasonOf(error) });
    } finally {
      stopAsking();
      this.end();
    }
  }

  /** Resolves when the window shows it, or is closed: what goes on then must come to its end, too. */
  private change(update: (state: GitWindowState) => Partial<GitWindowState>): Promise<void> {
    const shown = new Promise<void>((resolve) => this.setState((state) => update(state) as GitWindowState, resolve));
    return Promise.race([shown, this.closed]);
  }

  private handleGitProgress = ({ message, completed, total }: GitProgressEvent): void => {
    const now = Date.now();
    if (!this.state.busy || now - this.lastReport < LEAST_BETWEEN_REPORTS) return;
    this.lastReport = now;
    const busyProgress = total > 0 ? Math.min(1, Math.max(0, completed / total)) : null;
    this.setState({ busyMessage: message || "Working…", busyProgress });
  };

  // Name and token

  /** Name and token belong to one address: another one gets its own, or none. */
  private async loadAuth({ isTyped = false, isRefresh = false } = {}): Promise<void> {
    const url = getRemoteUrl(this.state);
    const request = ++this.authRequest;
    const saved = url ? await readRemoteAuth(url) : null;
    if (request !== this.authRequest) return;
    const isLoaded = saved !== null && this.state.authUrl !== url;
    await this.change((state) => {
      const { authUrl, authUsername, authToken } = state;
      // What is typed for an address stays while the address is being corrected.
      const isKept = authUrl === url || (!saved && (!authUrl || (isTyped && isSameServer(authUrl, url))));
      const disableCorsProxy = saved?.disableCorsProxy ?? state.disableCorsProxy;
      if (!isKept) {
        return { authUrl: url, authUsername: saved?.username ?? "", authToken: saved?.token ?? "", disableCorsProxy };
      }
      if (isTyped && !authUrl) return {};
      if (!isRefresh || !saved) return { authUrl: url };
      return { authUsername: authUsername || saved.username, authToken: authToken || saved.token, disableCorsProxy };
    });
    // A name that was typed for the commits stays while an address is typed.
    if (isRefresh || isLoaded) void this.updateAuthorFromGitHubAuth();
  }

  /** What is saved stays when both fields are emptied, though each letter less was saved on the way there. */
  private async saveAuthForCurrentRemote(): Promise<void> {
    const { state } = this;
    const hasName = state.authUsername.trim() !== "";
    // Who takes out the token alone wants it gone.
    if (hasName && !state.authToken && this.fullAuth?.authToken) this.fullAuth = state;
    const saved = hasName || state.authToken ? state : this.fullAuth;
    if (!saved?.authUrl || saved.authUrl !== state.authUrl || state.authUrl !== getRemoteUrl(state)) return;
    const { authUrl, authUsername, authToken, disableCorsProxy } = saved;
    await storeRemoteAuth(authUrl, { username: authUsername.trim(), token: authToken, disableCorsProxy });
  }

  private handleAuthFocus = (): void => {
    const { fullAuth, state } = this;
    const least = fullAuth?.authUrl === state.authUrl ? filledFields(fullAuth) : 1;
    if (filledFields(state) >= least) this.fullAuth = state;
  };

  private connect = async (url: string): Promise<Connection> => {
    if (!this.state.authUrl && (this.state.authUsername || this.state.authToken)) await this.change(forChosenRemote);
    await this.saveAuthForCurrentRemote();
    const { authUrl, authUsername, authToken, disableCorsProxy, remoteUrl } = this.state;
    const typed = splitRemoteUrl(remoteUrl);
    let auth = (typed.url === url && typed.auth) || null;
    auth ??= authUrl === url ? { username: authUsername, token: authToken } : await readRemoteAuth(url);
    return { auth: auth ?? { username: "", token: "" }, disableCorsProxy, onProgress: this.handleGitProgress };
  };

  private getAuthor(): Author {
    const { authorName, authorEmail } = this.state;
    return { name: authorName || defaultAuthor.name, email: authorEmail || defaultAuthor.email };
  }

  /** Whoever is known to the code host need not type a name. */
  private async updateAuthorFromGitHubAuth(pause = 0): Promise<void> {
    const request = ++this.authorRequest;
    await new Promise((resolve) => setTimeout(resolve, pause));
    if (request !== this.authorRequest) return;
    const { authToken, authUsername } = this.state;
    const url = getRemoteUrl(this.state);
    const isOnGithub = URL.canParse(url) && new URL(url).host === addresses.github.host;
    const login = authUsername.trim();
    const nameOnly = login ? { name: login, email: githubNoreplyEmail({ login }) } : null;
    // The token is for this host alone.
    const author = authToken && isOnGithub ? await fetchGithubAuthor(authToken).catch(() => nameOnly) : nameOnly;
    if (!author || request !== this.authorRequest) return;
    setStoredGithubAuthor(author);
    this.setState({ authorName: author.name, authorEmail: author.email });
  }

  // Controls

  private field(name: TextField, then?: () => void) {
    return ({ target }: FieldEvent): void => this.setState({ [name]: target.value } as never, then);
  }

  /** From the first letter on they are meant for the remote that is chosen now. */
  private handleTypedAuth = (): void => {
    this.authRequest++;
    this.setState(forChosenRemote, () => {
      void this.saveAuthForCurrentRemote();
      void this.updateAuthorFromGitHubAuth(TYPING_PAUSE);
    });
  };

  private handlers = {
    onRefresh: this.handleRefresh,
    onInit: () => this.perform(gitActions.init, undefined),
    onDeleteRepo: () => this.perform(gitActions.deleteRepo, undefined),
    onCommit: () => this.perform(gitActions.commit, undefined),
    onUndoCommit: () => this.perform(gitActions.undoCommit, undefined),
    onRestoreCommit: (oid: string) => this.perform(gitActions.restoreCommit, oid),
    onDownloadCommit: (oid: string) => this.perform(gitActions.downloadCommit, oid),
    onCheckoutBranch: ({ target }: FieldEvent) => target.value && this.perform(gitActions.checkoutBranch, target.value),
    onCreateBranch: () => this.perform(gitActions.createBranch, undefined),
    onDeleteBranch: (ref: string) => this.perform(gitActions.deleteBranch, ref),
    onAddRemote: () => this.perform(gitActions.addRemote, undefined),
    onRemoveRemote: (name: string) => this.perform(gitActions.removeRemote, name),
    onPull: () => this.perform(gitActions.pull, { keepsBoth: false }),
    onKeepBoth: () => this.perform(gitActions.pull, { keepsBoth: true }),
    onLeaveConflicts: () => this.setState({ conflicts: null }),
    onPush: () => this.perform(gitActions.push, undefined),
    onChangeCommitMessage: this.field("commitMessage"),
    onChangeAuthorName: this.field("authorName"),
    onChangeAuthorEmail: this.field("authorEmail"),
    onChangeNewBranchName: this.field("newBranchName"),
    onChangeRemoteName: this.field("remoteName"),
    onChangeRemoteUrl: this.field("remoteUrl", () => void this.loadAuth({ isTyped: true })),
    onChangePushRemote: this.field("pushRemote", () => void this.loadAuth()),
    onChangePushBranch: this.field("pushBranch"),
    onFocusAuth: this.handleAuthFocus,
    onChangeAuthUsername: this.field("authUsername", this.handleTypedAuth),
    onChangeAuthToken: this.field("authToken", this.handleTypedAuth),
    onChangeDisableCorsProxy: ({ target }: ChangeEvent<HTMLInputElement>) =>
      this.setState({ disableCorsProxy: target.checked }, () => void this.saveAuthForCurrentRemote()),
  };

  override render() {
    const { commits, currentBranch } = this.state;
    const canUndoCommit = Boolean(currentBranch) && commits.length > 1;
    const { onClose, vm } = this.props;
    return <GitModal {...this.state} {...this.handlers} canUndoCommit={canUndoCommit} vm={vm} onClose={onClose} />;
  }
}

export type GitWindowHandlers = GitWindow["handlers"] & { onClose: () => void };

export function GitModalContainer() {
  const { dispatch } = useEditorStore();
  const vm = useEditorState((state) => state.zorbelGui.vm);
  return <GitWindow vm={vm} onClose={() => dispatch(closeGitModal())} />;
}
