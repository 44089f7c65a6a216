import type { ComponentType, ReactNode } from "react";
import type { SecurityManager } from "#runtime/extensions/security-manager.ts";
import type { ProjectFileHandle } from "../reducers/pq.ts";
import type { Theme } from "./themes/theme.ts";

/** What a menu entry of the host shows and does. */
export interface HostCommand {
  title: string;
  onClick: () => void;
}

/** Everything that the page's root or a wrapper may tell the editor. What is absent keeps the editor's default. */
export interface EditorProps {
  children?: ReactNode;
  /** Where the built files lie, with a slash at the end. */
  basePath?: string;

  // How the window starts.
  isEmbedded?: boolean;
  isFullScreen?: boolean;
  isPlayerOnly?: boolean;
  isZorbelDesktop?: boolean;
  showTelemetryModal?: boolean;
  /** What projects call whoever plays, until the user chooses another name. */
  username?: string;

  // What people may do.
  canChangeLanguage?: boolean;
  canChangeTheme?: boolean;
  canCreateCopy?: boolean;
  canCreateNew?: boolean;
  canEditTitle?: boolean;
  canManageFiles?: boolean;
  canModifyCloudData?: boolean;
  canRemix?: boolean;
  /** The project can be saved to a project server. */
  canSave?: boolean;
  canShare?: boolean;
  canUseCloud?: boolean;
  enableCommunity?: boolean;
  enableSeeInside?: boolean;
  hasCloudPermission?: boolean;
  isShared?: boolean;
  isTotallyNormal?: boolean;
  showComingSoon?: boolean;

  // Servers and the project on them.
  assetHost?: string;
  backpackHost?: string | null;
  backpackVisible?: boolean;
  cloudHost?: string;
  projectHost?: string;
  projectId?: string | number | null;
  projectToken?: string;

  /** The title held by the host; the store holds the other copy. */
  projectTitle?: string;
  onUpdateProjectTitle?: (title: string, isDefault: boolean) => void;

  showOpenFilePicker?: (options?: object) => Promise<ProjectFileHandle[]>;
  showSaveFilePicker?: (options?: { suggestedName?: string; [other: string]: unknown }) => Promise<ProjectFileHandle>;
  /** Lets the user choose a project file and loads it. Added by the file uploader. */
  onStartSelectingFileUpload?: () => void;

  /** Answers for extensions that want something of the page, by the name of the question. */
  securityManager?: Partial<SecurityManager>;

  // Commands of the host that the menu bar offers.
  onClickAbout?: (() => void) | HostCommand[];
  onClickAddonSettings?: (search?: unknown) => void;
  onClickDesktopSettings?: () => void;
  onClickNewWindow?: () => void;
  onClickPackager?: () => void;

  // An embedding page.
  /** False when the page passes keys on to the project itself. */
  attachKeyboardEvents?: boolean;
  authorId?: string | number | false;
  authorThumbnailUrl?: string;
  authorUsername?: string | false;
  autoSaveIntervalSecs?: number;
  isTelemetryEnabled?: boolean;
  logo?: string;
  /** Takes the place of the user's own choice. */
  theme?: Theme;
  onGreenFlag?: () => void;
  onProjectLoaded?: () => void;
  onProjectTelemetryEvent?: (event: string, metadata: unknown) => void;
  onRemixing?: (isRemixing: boolean) => void;
  onSeeCommunity?: () => void;
  onSetLanguage?: (locale: string) => void;
  onSetProjectSaver?: (save: (() => void) | null) => void;
  onSetProjectThumbnailer?: (makeThumbnail: ((callback: (image: string) => void) => void) | null) => void;
  onShare?: () => void;
  onShowPrivacyPolicy?: () => void;
  onStorageInit?: (storage: unknown) => void;
  onTelemetryModalCancel?: () => void;
  onTelemetryModalOptIn?: () => void;
  onTelemetryModalOptOut?: () => void;
  onUpdateProjectData?: (
    projectId: string | number | null,
    projectText: string,
    parameters: ProjectServerParameters,
  ) => Promise<{ id: string | number }>;
  onUpdateProjectId?: (projectId: string | number | null) => void;
  onUpdateProjectThumbnail?: (projectId: string, image: Blob) => void | Promise<void>;
  onVmInit?: (vm: unknown) => void;
}

/** What a project server must know of a copy or remix. */
export interface ProjectServerParameters {
  originalId?: string | number | null;
  isCopy?: 1;
  isRemix?: 1;
  title?: string;
}

/** A layer of the editor's root: it renders the inner component and does one job beside it. */
export type Wrapper = (Inner: ComponentType<EditorProps>) => ComponentType<EditorProps>;
