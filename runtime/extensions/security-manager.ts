type Answer = boolean | Promise<boolean>;
export type SandboxMode = "unsandboxed" | "iframe" | "worker";

/** Asked before anything foreign runs or reaches out. The editor replaces the members one by one. */
export interface SecurityManager {
  getSandboxMode(url: string): SandboxMode | Promise<SandboxMode>;
  canLoadExtensionFromProject(url: string): Answer;
  canFetch(url: string): Answer;
  canOpenWindow(url: string): Answer;
  canRedirect(url: string): Answer;
  canEmbed(url: string): Answer;
  canDownload(url: string, name: string): Answer;
  canRecordAudio(): Answer;
  canRecordVideo(): Answer;
  canReadClipboard(): Answer;
  canNotify(): Answer;
  canGeolocate(): Answer;
  usePrivateUnsandboxedExtensionAPI?(url: string): Answer;
  /** Script code that stands in the comments of blocks; absent means no. */
  canRunCustomCode?(code: string): Answer;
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
