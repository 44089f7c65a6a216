type Answer = boolean | Promise<boolean>;
export type SandboxMode = "unsandboxed" | "iframe" | "worker";

/** Whoever wants something that the user may refuse. */
export interface Asker {
  /** Aborted when it is gone: its questions end with it. */
  readonly signal?: AbortSignal;
  /** What the user has refused, to it or to others that came with it. */
  readonly refused: { count: number };
}

/** Asked before anything foreign runs or reaches out. The editor replaces the members one by one. */
export interface SecurityManager {
  getSandboxMode(url: string): SandboxMode | Promise<SandboxMode>;
  /** Questions that come together can be answered together. */
  canLoadExtensionFromProject(url: string, asker?: Asker): Answer;
  canFetch(url: string, asker?: Asker): Answer;
  canOpenWindow(url: string, asker?: Asker): Answer;
  canRedirect(url: string, asker?: Asker): Answer;
  canEmbed(url: string, asker?: Asker): Answer;
  canDownload(url: string, name: string, asker?: Asker): Answer;
  canRecordAudio(asker?: Asker): Answer;
  canRecordVideo(asker?: Asker): Answer;
  canReadClipboard(asker?: Asker): Answer;
  canNotify(asker?: Asker): Answer;
  canGeolocate(asker?: Asker): Answer;
  /** Whether `Zorbel` is to be known to the extension alone, and not to the whole page; absent means no. */
  usePrivateUnsandboxedExtensionAPI?(url: string): Answer;
  /** Script code that stands in the comments of blocks; absent means no. */
  canRunCustomCode?(code: string, asker?: Asker): Answer;
}

/**
 * Until the editor installs its own: extensions run in their sandbox, and none of the acts above is allowed. Plain
 * requests of a sandboxed extension are no such act: it makes them itself, as far as the web engine lets it.
 */
export const createSecurityManager = (): SecurityManager => ({
  getSandboxMode: () => "iframe",
  canLoadExtensionFromProject: () => true,
  canFetch: () => false,
  canOpenWindow: () => false,
  canRedirect: () => false,
  canEmbed: () => false,
  canDownload: () => false,
  canRecordAudio: () => false,
  canRecordVideo: () => false,
  canReadClipboard: () => false,
  canNotify: () => false,
  canGeolocate: () => false,
});
