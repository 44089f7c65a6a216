import { cloudBuild } from "#distribution/cloud-build.ts";

// biome-ignore-start lint/suspicious/noTemplateCurlyInString: the build machine fills them in.
const androidFolders = `        env:
          ANDROID_HOME: \${{ env.ANDROID_HOME }}
          ANDROID_SDK_ROOT: \${{ env.ANDROID_HOME }}`;
// biome-ignore-end lint/suspicious/noTemplateCurlyInString: the build machine fills them in.

/** Tells GitHub how to build the uploaded project. It runs when it is asked to, and for whoever changes the project. */
export const workflow = `name: Cordova Build
on:
  push:
    branches: [main]
  pull_request:
    branches: [main]
  workflow_dispatch:
permissions:
  contents: write
jobs:
  build:
    runs-on: ubuntu-latest
    steps:
      - name: Checkout code
        uses: actions/checkout@v4
      - name: Set up Node.js
        uses: actions/setup-node@v4
        with:
          node-version: "20"
      - name: Set up JDK 17
        uses: actions/setup-java@v4
        with:
          java-version: "17"
          distribution: adopt
      - name: Set up Android SDK
        uses: android-actions/setup-android@v3
        with:
          cmdline-tools-version: latest
      - name: Install Android Build Tools
        run: sdkmanager "build-tools;30.0.3" "platform-tools" "platforms;android-33"
${androidFolders}
      - name: Set up Gradle
        uses: gradle/actions/setup-gradle@v4
        with:
          gradle-version: "7.6.5"
      - name: Install Cordova
        run: npm install -g cordova
      - name: Unzip project
        run: |
          ZIP_FILE=$(find . -maxdepth 1 -name "*.zip" -print -quit)
          if [ -z "$ZIP_FILE" ]; then
            echo "No zip file found"
            exit 1
          fi
          unzip -q "$ZIP_FILE" -d project
          rm "$ZIP_FILE"
      - name: Install dependencies
        working-directory: project
        run: npm install
      - name: Build project
        working-directory: project
        run: npm run build
${androidFolders}
      - name: Upload artifacts to tag
        uses: xresloader/upload-to-github-release@2bcae85344d41e21f7fc4c47fa2ed68223afdb49
        env:
          GITHUB_TOKEN: \${{ secrets.GITHUB_TOKEN }}
        with:
          file: ./project/platforms/android/app/build/outputs/apk/debug/app-debug.apk
          draft: false
          tag_name: ${cloudBuild.releaseTag}
`;
