import type { TooltipPlace } from "#widgets/floating/tooltip-place.ts";
import { ActionMenu } from "#widgets/menus/action-menu.tsx";
import { useFilter } from "#widgets/use-filter.ts";
import { type AddEntry, type AddMenuKind, menuHooks } from "../../../lib/editor-hooks/menus.ts";

interface Props {
  className?: string;
  /** From the top; the last one is what the main button does. */
  entries: readonly AddEntry[];
  img: string;
  kind: AddMenuKind;
  tooltipPlace?: TooltipPlace;
}

/** The button that adds sprites, backdrops, costumes or sounds. Add-ons may add entries and choose the main one. */
export function AddMenu({ entries, kind, ...props }: Props) {
  const shown = useFilter(menuHooks.addMenuEntries, entries as AddEntry[], { kind });
  const mainId = useFilter(menuHooks.addMenuMain, "library", { kind });
  const main = shown.find(({ id }) => id === mainId) ?? shown.at(-1)!;
  return <ActionMenu {...props} main={main} moreButtons={shown} />;
}
