/*
 * Supplies the German wording for the application's own prompts, dialogs and windows, under the
 * same ids as the Arabic table. The Record type ties the table to TextId, so an id added there has
 * to get a German string here before the types agree again. Full sentences address the user as
 * "du", while buttons mostly use the bare infinitive, such as "Ersetzen" or "Speichern"; a new
 * text should keep to both. Names in braces are filled in later and must survive any rewording
 * unchanged.
 */
import type { TextId } from "./index.ts";

/**
 * Some entries depend on others. The four choices for updates continue the phrase "Hinweisen auf",
 * which is why they begin in lower case: "Hinweisen auf neue Versionen". Several words stand under
 * two ids, such as "Datenschutz" and "Desktop-Einstellungen", once for the entry that leads to a
 * window and once for its title, so a change to one needs the other as well. The privacy texts are
 * promises about behaviour: privacy.updates-text says that a list of versions is fetched at each
 * start while notices are on and that nothing about the user goes with it. Whoever changes the
 * update check or adds a connection has to adjust these sentences in every language.
 */
export const de: Record<TextId, string> = {
  direction: "ltr",

  "prompt.ok": "OK",
  "prompt.cancel": "Abbrechen",

  "unload.message": "Möchtest du wirklich beenden?",
  "unload.detail": "Nicht gespeicherte Änderungen gehen verloren.",
  "unload.stay": "Bleiben",
  "unload.leave": "Verlassen",

  "in-app-about.desktop-settings": "Desktop-Einstellungen",
  "in-app-about.privacy": "Datenschutz",
  "in-app-about.about": "Über",
  "in-app-about.source-code": "Quellcode",

  "files.svg": "SVG-Bild",
  "files.png": "PNG-Bild",
  "files.wav": "WAV-Klang",
  "files.sprite3": "Zorbel-3-Figur",
  "files.txt": "Textdokument",
  "files.webm": "WebM-Video",
  "files.zip": "Zip-Datei",
  "files.html": "HTML-Dokument",

  "file-dialog.project": "Zorbel-3-Projekt",
  "file-dialog.refused":
    "In diesem Ordner können keine Projekte gespeichert werden, weil Updates ihn leeren. Wähle einen anderen Ordner.",
  "file-dialog.replace": "Eine Datei namens {name} gibt es schon. Ersetzen?",
  "file-dialog.replace-detail": "Ihr Inhalt geht verloren.",
  "file-dialog.replace-button": "Ersetzen",
  "file-dialog.write-failed": "Die Datei konnte nicht gespeichert werden.",
  "file-dialog.name": "Name",
  "file-dialog.save": "Speichern",
  "file-dialog.new-folder": "Neuer Ordner",
  "file-dialog.folder-name": "Name des neuen Ordners",
  "file-dialog.create": "Anlegen",
  "file-dialog.empty": "Hier gibt es keine Dateien dieser Art",
  "file-dialog.unreadable": "Dieser Ordner lässt sich nicht öffnen",

  "permission.audio-denied": "Das Mikrofon ist gesperrt",
  "permission.audio-denied-description":
    "Das System lässt diese Anwendung das Mikrofon nicht benutzen. Erlaube es in den Systemeinstellungen und versuche es noch einmal.",
  "permission.video-denied": "Die Kamera ist gesperrt",
  "permission.video-denied-description":
    "Das System lässt diese Anwendung die Kamera nicht benutzen. Erlaube es in den Systemeinstellungen und versuche es noch einmal.",
  "permission.macos-help": "Unter macOS: Systemeinstellungen, Datenschutz & Sicherheit, dann Mikrofon oder Kamera.",

  "addon-settings.title": "Add-on-Einstellungen",
  "packager.loading-preview": "Lädt ...",

  "about.title": "Über",
  "about.description": "Spiele, Geschichten und Animationen aus Blöcken.",
  "about.version": "Version",
  "about.distribution": "Ausgabe",
  "about.platform": "System",
  "about.browser": "Anzeige durch",

  "desktop-settings.title": "Desktop-Einstellungen",
  "desktop-settings.updates": "Hinweisen auf",
  "desktop-settings.updates-stable": "neue Versionen",
  "desktop-settings.updates-unstable": "neue Versionen und Vorabversionen",
  "desktop-settings.updates-security": "nur Sicherheitsupdates",
  "desktop-settings.updates-never": "keine Updates",
  "desktop-settings.graphics-acceleration": "Grafikbeschleunigung",
  "desktop-settings.graphics-acceleration-help":
    "Schalte sie aus, wenn die Bühne flackert oder leer bleibt. Projekte laufen dann langsamer.",
  "desktop-settings.restart-help": "Das gilt ab dem nächsten Start.",
  "desktop-settings.restart": "Jetzt neu starten",
  "desktop-settings.data-folder": "Datenordner öffnen",
  "desktop-settings.data-folder-help": "Einstellungen, Protokolle und deine eigenen userscript.js und userstyle.css.",

  "file-access.title": "Die Datei konnte nicht gelesen werden",
  "file-access.message": "Das System lässt diese Anwendung nicht lesen:",
  "file-access.help":
    "Lege die Datei in einen eigenen Ordner, etwa Dokumente, oder erlaube den Zugriff in den Systemeinstellungen. Öffne sie dann noch einmal.",
  "file-access.help-distribution":
    "Diese Anwendung kam als {distribution}; das begrenzt, welche Ordner sie lesen darf. Erlaube weitere Ordner in den Einstellungen von {distribution}.",

  "migrate.title": "Einen Moment",
  "migrate.message": "Deine Daten werden für diese Version vorbereitet. Bitte lass dieses Fenster offen.",

  "privacy.title": "Datenschutz",
  "privacy.summary": "Deine Projekte bleiben auf diesem Computer. Die Anwendung sammelt keine Nutzungsdaten.",
  "privacy.projects": "Projekte",
  "privacy.projects-text":
    "Projekte, Kostüme und Aufnahmen werden nur dort gespeichert, wo du sie speicherst. Wiederherstellungspunkte, Rucksack und Einstellungen liegen im Datenordner dieser Anwendung.",
  "privacy.network": "Verbindungen",
  "privacy.network-text":
    "Die Anwendung verbindet sich nur für das mit dem Internet, was du benutzt: Projekte, die du von einer Adresse öffnest, Erweiterungen und ihre Galerien, und Dienste, mit denen ein Projekt oder eine Erweiterung spricht. Diese sehen deine Internetadresse.",
  "privacy.updates": "Updates",
  "privacy.updates-text":
    "Wenn Hinweise auf Updates eingeschaltet sind, wird bei jedem Start eine Liste der Versionen abgerufen. Über dich wird dabei nichts gesendet.",

  "security-prompt.title": "Erlauben?",
  "security-prompt.read-clipboard":
    "Das Projekt möchte deine Zwischenablage lesen: was du zuletzt kopiert hast, in irgendeinem Programm. Erlaube es nur, wenn du dem Projekt vertraust.",
  "security-prompt.notifications": "Das Projekt möchte Benachrichtigungen auf deinem Schreibtisch anzeigen.",
  "security-prompt.until": "Die Antwort gilt, bis du die Anwendung schließt.",
  "security-prompt.allow": "Erlauben",
  "security-prompt.deny": "Nicht erlauben",

  "update.title": "Eine neue Version ist da",
  "update.title-unsafe": "Bitte jetzt aktualisieren",
  "update.message": "Version {latest} steht bereit. Du hast {current}.",
  "update.message-unsafe": "Version {current} hat eine bekannte Sicherheitslücke. Version {latest} schließt sie.",
  "update.download": "Herunterladen",
  "update.ignore": "Version überspringen",
  "update.later": "Später",
};
