import type { CSSProperties, SyntheticEvent } from "react";
import { keepSheet, previewOf } from "../../../lib/libraries/previews.ts";
import { guiStorage } from "../../../lib/storage/gui-storage.ts";

interface Props {
  className?: string;
  /** File name of an asset, which wins over the address. */
  md5ext?: string;
  rawURL?: string;
}

/** Without it the web engine would draw a frame in place of a picture that it cannot load. */
const show =
  (isThere: boolean) =>
  ({ currentTarget }: SyntheticEvent<HTMLImageElement>) => {
    currentTarget.style.visibility = isThere ? "" : "hidden";
  };

/** The picture of a card: a part of a sheet where there is one with it, else the asset itself. */
export function CardPicture({ className, md5ext, rawURL }: Props) {
  const preview = md5ext && previewOf(md5ext);
  const style: CSSProperties | undefined = preview ? { ...preview.size, objectViewBox: preview.viewBox } : undefined;
  const address = md5ext ? guiStorage.assetAddress(md5ext) : rawURL;
  return (
    <img
      alt=""
      className={className}
      draggable={false}
      // The sheets are few and small, and should be there before somebody scrolls to them.
      loading={preview ? "eager" : "lazy"}
      src={preview ? preview.sheet : address}
      style={style}
      onError={show(false)}
      onLoad={(event) => {
        show(true)(event);
        if (preview) keepSheet(preview.sheet);
      }}
    />
  );
}
