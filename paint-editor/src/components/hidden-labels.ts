/** Languages whose words are too long for the captions of the icon buttons. */
export const hideLabelLocales: readonly string[] =
  "ab ca cy de et el ga gd gl mi nl ja ja-Hira nb nn rap th sr sk sl fi sv sw vi tr uk".split(" ");
