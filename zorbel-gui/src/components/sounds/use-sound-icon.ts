import musicSvg from "lucide-static/icons/music.svg?raw";
import { useAppearance } from "#widgets/appearance.ts";
import { accentIcon, mirrored } from "#widgets/icons/index.ts";

const icon = accentIcon(musicSvg);
const rtlIcon = accentIcon(mirrored(musicSvg));

/** Address of the picture that stands for a sound among others. */
export function useSoundIcon(): string {
  const { accent, isRtl } = useAppearance();
  return (isRtl ? rtlIcon : icon)(accent);
}
