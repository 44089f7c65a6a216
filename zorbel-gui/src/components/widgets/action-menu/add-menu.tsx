import { type AddEntry, type AddMenuKind, menuHooks } from "../../../lib/editor-hooks/menus.ts";
import { useFilter } from "../../../lib/editor-hooks/use-filter.ts";
import type { TooltipPlace } from "../tooltip/tooltip-place.ts";
import { ActionMenu } from "./action-menu.tsx";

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
