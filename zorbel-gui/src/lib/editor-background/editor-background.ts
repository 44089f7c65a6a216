import { clamp } from "#widgets/geometry.ts";
import { onStoredElsewhere, readStoredJson, writeStored } from "../local-storage.ts";

/** Where the background shows. */
export const EditorBackgroundTarget = { BLOCKS: "blocks", WINDOW: "window", BOTH: "both" } as const;
export type EditorBackgroundTarget = (typeof EditorBackgroundTarget)[keyof typeof EditorBackgroundTarget];

/** Where the picture is kept. */
export const EditorBackgroundStorage = { INLINE: "inline", INDEXED_DB: "indexeddb" } as const;
export type EditorBackgroundStorage = (typeof EditorBackgroundStorage)[keyof typeof EditorBackgroundStorage];

export interface EditorBackground {
  /** A data address, or the object address of the picture in the database. */
  image: string | null;
  /** "indexeddb" without an image: the database holds one that is not loaded yet. */
  imageStorage: EditorBackgroundStorage | null;
  /** Radius in pixels, 0 to 40. */
  blur: number;
  target: EditorBackgroundTarget;
}

export const defaultEditorBackground: EditorBackground = {
  image: null,
  imageStorage: null,
  blur: 0,
  target: EditorBackgroundTarget.BLOCKS,
};

const KEY = "pq:editorBackground";
const LARGEST_BLUR = 40;

const oneOf = <Value extends string>(values: Record<string, Value>, value: unknown): Value | undefined =>
  Object.values(values).find((known) => known === value);

/** A complete record of whatever was stored. */
export function normalizeEditorBackground(value: unknown): EditorBackground {
  const given = { ...defaultEditorBackground, ...(value as Partial<EditorBackground> | null) };
  const image = typeof given.image === "string" && given.image !== "" ? given.image : null;
  const storage = oneOf(EditorBackgroundStorage, given.imageStorage);
  const blur = Number(given.blur);
  return {
    image,
    imageStorage: image
      ? (storage ?? EditorBackgroundStorage.INLINE)
      : storage === EditorBackgroundStorage.INDEXED_DB
        ? storage
        : null,
    blur: Number.isFinite(blur) ? clamp(blur, 0, LARGEST_BLUR) : 0,
    target: oneOf(EditorBackgroundTarget, given.target) ?? EditorBackgroundTarget.BLOCKS,
  };
}

export function isEditorBackgroundShownIn(value: unknown, target: EditorBackgroundTarget): boolean {
  const background = normalizeEditorBackground(value);
  return (
    background.image !== null && (background.target === target || background.target === EditorBackgroundTarget.BOTH)
  );
}

/** Custom properties for the layer that shows the background; none without a picture. The prefix begins their names. */
export function getEditorBackgroundStyle(value: unknown, prefix = "--pq-editor-background"): Record<string, string> {
  const { image, blur } = normalizeEditorBackground(value);
  if (image === null) return {};
  return {
    [`${prefix}-image`]: `url("${image.replace(/[\\"]/g, "\\$&")}")`,
    [`${prefix}-blur`]: `${blur}px`,
  };
}

export const getStoredEditorBackground = (fallback: EditorBackground = defaultEditorBackground): EditorBackground =>
  normalizeEditorBackground(readStoredJson(KEY) ?? fallback);

/** Calls back when another window has stored its choice; a new picture in place of another one is none of that. */
export const onOtherBackgroundStored = (callback: () => void): (() => void) => onStoredElsewhere(KEY, callback);

export function setStoredEditorBackground(value: EditorBackground): boolean {
  const background = normalizeEditorBackground(value);
  // An object address means nothing to the next window; the database keeps the picture itself.
  if (background.imageStorage === EditorBackgroundStorage.INDEXED_DB) background.image = null;
  return writeStored(KEY, JSON.stringify(background));
}
