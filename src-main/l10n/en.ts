/**
 * Holds the English texts in one flat table. The part of an id before its first dot groups texts
 * that belong together, and `direction` is the one key without a dot. Names in braces such as
 * {name}, {latest} and {distribution} are gaps that stay in the string as written, so whoever
 * shows the text has to fill them. {distribution} stands twice in `file-access.help-distribution`,
 * so replacing the first occurrence alone would leave a brace on screen. Renaming an id or a gap
 * here means doing the same in the translations, which repeat both letter for letter.
 */
export const en = {
  /** In which direction these texts are read: "ltr" or "rtl". */
  direction: "ltr",

  "prompt.ok": "OK",
  "prompt.cancel": "Cancel",

  "unload.message": "Are you sure you want to quit?",
  "unload.detail": "Any unsaved changes will be lost.",
  "unload.stay": "Stay",
  "unload.leave": "Leave",

  "in-app-about.desktop-settings": "Desktop Settings",
  "in-app-about.privacy": "Privacy Policy",
  "in-app-about.about": "About",
  "in-app-about.source-code": "Source Code",

  "files.svg": "SVG Image",
  "files.png": "PNG Image",
  "files.wav": "WAV Sound",
  "files.sprite3": "Zorbel 3 Sprite",
  "files.txt": "Text Document",
  "files.webm": "WebM Video",
  "files.zip": "Zip File",
  "files.html": "HTML Document",

  "file-dialog.project": "Zorbel 3 Project",
  "file-dialog.refused": "Projects cannot be saved in this folder, because updates empty it. Choose another folder.",
  "file-dialog.replace": "A file named {name} already exists. Replace it?",
  "file-dialog.replace-detail": "Its content will be lost.",
  "file-dialog.replace-button": "Replace",
  "file-dialog.write-failed": "The file could not be saved.",
  "file-dialog.name": "Name",
  "file-dialog.save": "Save",
  "file-dialog.new-folder": "New folder",
  "file-dialog.folder-name": "Name of the new folder",
  "file-dialog.create": "Create",
  "file-dialog.empty": "No files of this type here",
  "file-dialog.unreadable": "This folder cannot be opened",

  "permission.audio-denied": "The microphone is blocked",
  "permission.audio-denied-description":
    "The system does not let this application use the microphone. Allow it in the system's settings, then try again.",
  "permission.video-denied": "The camera is blocked",
  "permission.video-denied-description":
    "The system does not let this application use the camera. Allow it in the system's settings, then try again.",
  "permission.macos-help": "On macOS: System Settings, Privacy & Security, then Microphone or Camera.",

  "addon-settings.title": "Addon Settings",
  "packager.loading-preview": "Loading...",

  "about.title": "About",
  "about.description": "Make games, stories and animations out of blocks.",
  "about.version": "Version",
  "about.distribution": "Distribution",
  "about.platform": "System",
  "about.browser": "Shown by",

  "desktop-settings.title": "Desktop Settings",
  "desktop-settings.updates": "Tell me about",
  "desktop-settings.updates-stable": "new versions",
  "desktop-settings.updates-unstable": "new versions and previews",
  "desktop-settings.updates-security": "security updates only",
  "desktop-settings.updates-never": "no updates",
  "desktop-settings.graphics-acceleration": "Graphics acceleration",
  "desktop-settings.graphics-acceleration-help":
    "Turn it off if the stage flickers or stays empty. Projects then run slower.",
  "desktop-settings.restart-help": "This takes effect at the next start.",
  "desktop-settings.restart": "Restart now",
  "desktop-settings.data-folder": "Open the data folder",
  "desktop-settings.data-folder-help": "Settings, logs, and your own userscript.js and userstyle.css.",

  "file-access.title": "The file could not be read",
  "file-access.message": "The system does not let this application read:",
  "file-access.help":
    "Move the file into a folder of your own, such as Documents, or allow access in the system's settings. Then open it again.",
  "file-access.help-distribution":
    "This application came as {distribution}, which limits the folders it may read. Allow more folders in the settings of {distribution}.",

  "migrate.title": "One moment",
  "migrate.message": "Your data is being prepared for this version. Please keep this window open.",

  "privacy.title": "Privacy Policy",
  "privacy.summary": "Your projects stay on this computer. The application collects no usage data.",
  "privacy.projects": "Projects",
  "privacy.projects-text":
    "Projects, costumes and recordings are saved only where you save them. Restore points, the backpack and your settings are kept in the data folder of this application.",
  "privacy.network": "Connections",
  "privacy.network-text":
    "The application connects to the internet only for what you use: projects you open from an address, extensions and their galleries, and services that a project or an extension talks to. Those see your internet address.",
  "privacy.updates": "Updates",
  "privacy.updates-text":
    "If update notices are on, a list of versions is fetched at each start. Nothing about you is sent with it.",

  "security-prompt.title": "Allow this?",
  "security-prompt.read-clipboard":
    "The project wants to read your clipboard: whatever you last copied, in any program. Allow it only if you trust the project.",
  "security-prompt.notifications": "The project wants to show notifications on your desktop.",
  "security-prompt.until": "The answer holds until you close the application.",
  "security-prompt.allow": "Allow",
  "security-prompt.deny": "Don't allow",

  "update.title": "A new version is here",
  "update.title-unsafe": "Please update now",
  "update.message": "Version {latest} can be downloaded. You have {current}.",
  "update.message-unsafe": "Version {current} has a known security problem. Version {latest} mends it.",
  "update.download": "Download",
  "update.ignore": "Skip this version",
  "update.later": "Later",
};
