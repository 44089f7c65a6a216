/*
 * Shows the costume of the edited target as a small picture. The selector finds the asset in the
 * store, and a throttled component turns it into a url and draws it.
 */
import type { AssetLike } from "#runtime/model/records.ts";
import { throttledPropertyHOC } from "../../../containers/throttled-property-hoc.tsx";
import { useCostumeUrl } from "../../../lib/costume-url.ts";
import { useEditorState } from "../../../lib/store-hooks.ts";
import { SmallPicture } from "../../assets/small-picture.tsx";
import styles from "./watermark.module.css";

const Picture = throttledPropertyHOC(
  "asset",
  500,
)(function Picture({ asset }: { asset: AssetLike }) {
  return <SmallPicture className={styles.spriteImage} loading="lazy" src={useCostumeUrl(asset)} />;
});

/** Reminds of the sprite to which the scripts belong. */
export function Watermark() {
  const asset = useEditorState(({ zorbelGui: { targets } }) => {
    const { editingTarget, sprites, stage } = targets;
    // The stage is not looked up among the sprites. With nothing being edited this also yields the
    // stage, so the next line checks `editingTarget` again and then gives no asset.
    const target = editingTarget && editingTarget !== stage.id ? sprites[editingTarget] : stage;
    return editingTarget ? target?.costume?.asset : undefined;
  });
  return asset && <Picture asset={asset} />;
}
