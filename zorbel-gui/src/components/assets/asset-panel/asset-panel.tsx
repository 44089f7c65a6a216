import type { ReactNode } from "react";
import { Box } from "#widgets/layout/box.tsx";
import { useShownList } from "../asset-rows/shown-lists.ts";
import { Selector, type SelectorProps } from "../selector/selector.tsx";
import styles from "./asset-panel.module.css";

/** The costumes or sounds of a sprite beside the editor of the selected one. */
export function AssetPanel({ children, ...list }: SelectorProps & { children?: ReactNode }) {
  useShownList(list.kind, list.selectedItemIndex, list.onItemClick);
  return (
    <Box className={styles.wrapper}>
      <Selector {...list} />
      <Box className={styles.detailArea}>{children}</Box>
    </Box>
  );
}
