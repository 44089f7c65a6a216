/** Shown one after another while a project loads, in every language; so they say it in keys and signs. */
export const tips: { zh: string }[] = [
  { zh: "Shift + ⚑ → Turbo" },
  { zh: "Alt + ⚑ → 60 FPS" },
  { zh: "Ctrl + S → .zb3" },
];
