/*
 * Works out what desktop packages have in common from the options alone: the size of the window,
 * the names that macOS reads from `Info.plist`, and the guide for the first start on a Mac.
 * Nothing here reads or writes files; the callers put the results into theirs.
 */
import type { PackagingOptions } from "../options.ts";
import type { Plist } from "./plist.ts";

/** The bar with the buttons above the stage. */
const CONTROLS_HEIGHT = 48;

/** Of the window that shows the project. */
export function computeWindowSize({ controls, stageHeight, stageWidth }: PackagingOptions) {
  // One enabled button is enough for the bar, and more do not make it higher: a stage of 480 by
  // 360 needs a window of 480 by 408, or 480 by 360 with none.
  const hasBar = controls.greenFlag.enabled || controls.stopAll.enabled || controls.pause.enabled;
  return { width: stageWidth, height: stageHeight + (hasBar ? CONTROLS_HEIGHT : 0) };
}

/** How an application for macOS names itself. */
export function getPlistPropertiesForPrimaryExecutable({ app }: PackagingOptions): Record<string, Plist> {
  // `CFBundleExecutable` must equal the name of the program inside the bundle, which is why
  // addElectron renames that file to the package name as well.
  const { packageName, version, windowTitle } = app;
  return {
    CFBundleIdentifier: `org.pellora.packager.userland.${packageName}`,
    CFBundleName: windowTitle,
    CFBundleDisplayName: windowTitle,
    CFBundleExecutable: packageName,
    CFBundleVersion: version,
    CFBundleShortVersionString: version,
    LSApplicationCategoryType: "public.app-category.games",
  };
}

export const macRunInstructions = ({ app: { packageName: name } }: PackagingOptions): string =>
  `Due to macOS restrictions, running this app requires a few manual steps.

To run the app on macOS 15 and later:
1) Double click on the app file (${name} in the same folder as this document), then press "Done" when the warning appears
2) Open macOS System Settings
3) Go to the "Privacy & Security" section
4) Scroll to the bottom
5) By "${name} was blocked to protect your Mac", press "Open Anyway"
6) In the prompt that appears, press "Open Anyway"

To run the app on macOS 14 and earlier:
1) Control+click on the app file (${name} in the same folder as this document) and select "Open".
2) If a warning appears, select "Open" if it's an option.
3) If a warning appears but "Open" isn't an option, press "Cancel" and repeat from step 1.
   The open button will appear the second time the warning appears.

After completing these steps, the app should run without any further warnings.

Feel free to drag the app into your Applications folder.
`;
