// Where packages for Android are built: in a repository of the user's own, made from a template.

export const cloudBuild = {
  restBaseUrl: "https://api.github.com",
  webBaseUrl: "https://github.com",
  /** Its branch "main" needs nothing but a first commit. */
  templateOwner: "kelvra-packager",
  templateRepo: "android-template",
  /** Under which the finished package lies. */
  releaseTag: "package",
};
