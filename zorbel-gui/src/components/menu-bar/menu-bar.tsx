import type { EditorProps } from "../../lib/editor-props.ts";
import { useEditorState } from "../../lib/store-hooks.ts";
import { Box } from "../box/box.tsx";
import { classNames } from "../class-names.ts";
import styles from "./menu-bar.module.css";

/** The bar at the top of the editor. */
export function MenuBarContainer({ className }: EditorProps & { className?: string }) {
  const title = useEditorState((state) => state.zorbelGui.projectTitle);
  return <Box className={classNames(className, styles.menuBar)}>{title}</Box>;
}
