/*
 * Lays out a Cordova project for Android as a map of files. The package name becomes a valid
 * application id, which goes into both `config.xml` and `package.json`; the Gradle files are fixed
 * texts, and the page is placed under `www/`. The icon has to be settled before `config.xml` is
 * written, because the icon lines there depend on whether the file exists.
 */
import { escapeXml } from "#runtime/util/xml.ts";
import { APP_NAME } from "../../brand.ts";
import { getAdapter } from "../adapter.ts";
import { addFolder, type PackageFiles } from "./files.ts";
import type { PlatformJob } from "./index.ts";

/** Words of Java's own, which no part of such a name may be. */
const reserved = new Set(
  (
    "abstract assert boolean break byte case catch char class const continue default do double else enum extends false final " +
    "finally float for goto if implements import instanceof int interface long native new null package private protected " +
    "public return short static strictfp super switch synchronized this throw throws transient true try void volatile while"
  ).split(" "),
);

function toJavaWord(text: string): string {
  // Marks other than letters, digits and underscores become underscores, and a word that does not
  // begin with a letter gets an "a" in front: "my-app" gives "my_app", "3d" gives "a3d", and an
  // empty word gives "a".
  const word = text.replace(/\W/g, "_").replace(/^(?![a-z])/i, "a");
  // The comparison ignores case, so "Class" becomes "Class_" just as "new" becomes "new_".
  return reserved.has(word.toLowerCase()) ? `${word}_` : word;
}

/** Android knows applications by words of letters and digits, of which there are two at least. */
export function androidId(packageName: string): string {
  if (packageName === "") return "org.pellora.packaged";
  // Each part is mended by itself, and empty parts are filled too: "com..game" gives "com.a.game".
  const words = packageName.split(".").map(toJavaWord);
  // A single word gets the prefix to reach two parts: "game" becomes "org.pellora.game". With more
  // parts, a first part of one letter gets an underscore below: "a.game" becomes "a_.game".
  if (words.length === 1) return `org.pellora.${words[0]}`;
  // Its tools refuse a single letter at the beginning.
  return words.join(".").replace(/^.(?=\.)/, "$&_");
}

/**
 * The same `icon.png` is named for each density, with no smaller copies made.
 */
const densities = ["ldpi", "mdpi", "hdpi", "xhdpi", "xxhdpi", "xxxhdpi"];
/**
 * Kinds of links that the application may pass on to other applications of the device.
 */
const openedOutside = ["http://*/*", "https://*/*", "tel:*", "sms:*", "mailto:*", "geo:*"];

/**
 * Id, version and name come from the options and are therefore escaped. The two `resource-file`
 * lines name files that addCordovaAndroid puts beside this one, so a new name there has to be
 * repeated here.
 */
const configXml = (
  id: string,
  version: string,
  name: string,
  hasIcon: boolean,
): string => `<?xml version='1.0' encoding='utf-8'?>
<widget id="${escapeXml(id)}" version="${escapeXml(version)}" xmlns="http://www.w3.org/ns/widgets" xmlns:cdv="http://cordova.apache.org/ns/1.0">
    <name>${escapeXml(name)}</name>
    <description>
        ${APP_NAME}
    </description>
    <content src="index.html" />
    <access origin="*" />
${openedOutside.map((address) => `    <allow-intent href="${address}" />`).join("\n")}
    <platform name="android">
        <allow-intent href="market:*" />
        <resource-file src="./cdv-gradle-config.json" target="cdv-gradle-config.json" />
        <resource-file src="./gradle.properties" target="gradle.properties" />
${hasIcon ? `${densities.map((density) => `        <icon src="icon.png" density="${density}" />`).join("\n")}\n` : ""}    </platform>
    <engine name="android" />
</widget>
`;

const gradleConfig = {
  MIN_SDK_VERSION: 22,
  SDK_VERSION: 30,
  GRADLE_VERSION: "7.6.5",
  MIN_BUILD_TOOLS_VERSION: "30.0.3",
  AGP_VERSION: "4.2.2",
  KOTLIN_VERSION: "1.5.21",
  ANDROIDX_APP_COMPAT_VERSION: "1.3.1",
  ANDROIDX_WEBKIT_VERSION: "1.4.0",
  GRADLE_PLUGIN_GOOGLE_SERVICES_VERSION: "4.3.8",
  IS_GRADLE_PLUGIN_GOOGLE_SERVICES_ENABLED: false,
  IS_GRADLE_PLUGIN_KOTLIN_ENABLED: false,
};

const gradleProperties = `org.gradle.jvmargs=-Xmx2048m --add-opens java.base/java.io=ALL-UNNAMED
android.useAndroidX=true
android.enableJetifier=true`;

/**
 * The command `npm run build` relies on the `build` script in the manifest below.
 */
const readme = `# Cordova Android Project

This is a Cordova project that can be used to build an Android APK.

## Setup Instructions

1. Extract this zip file to a folder
2. Install Node.js and npm if you haven't already
3. Install project dependencies:
   npm install
4. Build the APK:
   npm run build

## Requirements

- Node.js and npm
- Android Studio or Android SDK
- JAVA_HOME environment variable set to JDK path
- ANDROID_HOME environment variable set to Android SDK path

## Additional Notes

You may need to install additional dependencies depending on your system.
For detailed setup instructions, refer to the Cordova documentation.`;

/** A project folder out of which Android's own tools build an application. */
export async function addCordovaAndroid({ options, page }: PlatformJob): Promise<PackageFiles> {
  const { icon, packageName, version, windowTitle } = options.app;
  const id = androidId(packageName);
  // An empty title counts as missing too, hence `||`.
  const displayName = windowTitle || "Packaged Project";
  const files: PackageFiles = new Map();
  if (icon) {
    // A picture that cannot be processed costs only the icon: the failure is logged, the file
    // stays out of the map, and `config.xml` then has no icon lines.
    try {
      files.set("icon.png", await getAdapter().getAppIcon(icon));
    } catch (error) {
      console.warn("Failed to process app icon for Cordova Android", error);
    }
  }
  files.set("config.xml", configXml(id, version, displayName, files.has("icon.png")));
  const manifest = {
    name: id,
    displayName,
    version,
    description: "A packaged Zorbel project",
    main: "index.html",
    author: "Trevik",
    license: "MIT",
    dependencies: { "cordova-android": "^10.1.1" },
    devDependencies: { cordova: "^12.0.0" },
    cordova: { platforms: ["android"] },
    scripts: {
      build: "cordova build android --verbose -- --no-build-cache",
      prepare: "cordova prepare android",
    },
  };
  files.set("package.json", JSON.stringify(manifest, null, 2));
  files.set("cdv-gradle-config.json", JSON.stringify(gradleConfig));
  files.set("gradle.properties", gradleProperties);
  files.set("README.txt", readme);
  // Cordova looks for the start page `index.html` of `config.xml` inside `www/`, so the page must
  // lie there and not at the top.
  addFolder(files, "www/", page);
  return files;
}
