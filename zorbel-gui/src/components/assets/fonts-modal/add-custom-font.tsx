/*
 * Lets the user pick a font file, name it, choose a fallback family and put the font into the
 * project. A chosen file fills the name field and brings up the preview and the fallback choice,
 * while the file's bytes are not read here until Add is pressed. They are then checked, wrapped in
 * a storage asset and handed to the font manager, after which onClose leads back. Since reading
 * takes time, each result is dropped if the screen has gone in the meantime.
 */
import { useEffect, useId, useRef, useState } from "react";
import { FormattedMessage, type MessageDescriptor, useIntl } from "react-intl";
import type { FontManager } from "#runtime/fonts/font-manager.ts";
import { AssetType } from "#runtime/storage/index.ts";
import { fontFamilies } from "#runtime/svg/index.ts";
import { useEditorState } from "../../../lib/store-hooks.ts";
import { isFont } from "../../../lib/uploads/font-upload.ts";
import { FileInput } from "../../extensions/file-input/file-input.tsx";
import { AddFontButton, FallbackFontChooser, FontPlayground } from "./font-choices.tsx";
import { describeFontFile, FONT_FILES } from "./font-file.ts";
import { FontNameInput } from "./font-name-input.tsx";
import { useTemporaryFont } from "./use-temporary-font.ts";

const messages = {
  noFont: {
    id: "pq.fonts.noFont",
    defaultMessage: 'The file "{file}" is not a font, or it is damaged.',
    description: "Alert",
  },
  readError: {
    id: "pq.fonts.readError",
    defaultMessage: "Failed to read font file: {error}",
    description: "Alert",
  },
} satisfies Record<string, MessageDescriptor>;

interface Props {
  fontManager: FontManager;
  onClose: () => void;
}

/** Adds a font from a file, which travels with the project. */
export function AddCustomFont({ fontManager, onClose }: Props) {
  const intl = useIntl();
  const storage = useEditorState((state) => state.zorbelGui.vm.runtime.storage);
  const labelId = useId();
  const [file, setFile] = useState<File | null>(null);
  const [name, setName] = useState("");
  const [fallback, setFallback] = useState<string>(fontFamilies.SANS_SERIF);
  const [loading, setLoading] = useState(false);
  // Set again when the effect runs, not just here: React's strict mode runs the cleanup once after
  // the first mount, which would otherwise leave it false for good.
  const isShown = useRef(true);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  // Another file overwrites a name that was typed before. "my.font.ttf" proposes "my"; ".otf"
  // proposes an empty name, which keeps the Add button disabled until something is typed.
  const handleChangeFile = ([chosen]: File[]) => {
    setFile(chosen!);
    setName(describeFontFile(chosen!.name).name);
  };
  // While loading is set, the file chooser and the button are disabled, so the file cannot change
  // between the reading and the naming of its format. Success does not reset it, because onClose
  // takes the screen away.
  const handleAdd = async () => {
    setLoading(true);
    try {
      const data = new Uint8Array(await file!.arrayBuffer());
      const isReadable = await isFont(data);
      // The user may have gone back meanwhile.
      if (!isShown.current) return;
      if (!isReadable) {
        setLoading(false);
        alert(intl.formatMessage(messages.noFont, { file: file!.name }));
        return;
      }
      const { format } = describeFontFile(file!.name);
      const asset = storage!.createAsset(AssetType.Font, format, data, null, true);
      fontManager.addCustomFont(name, fallback, asset);
      onClose();
    } catch (error) {
      if (!isShown.current) return;
      setLoading(false);
      alert(intl.formatMessage(messages.readError, { error: String(error) }));
    }
  };
  return (
    <>
      <p>
        <FormattedMessage
          defaultMessage="Select a font file from your computer:"
          description="Above the file chooser"
          id="pq.fonts.custom.file"
        />
      </p>
      <FileInput accept={FONT_FILES} disabled={loading} files={file && [file]} onChange={handleChangeFile} />
      {file && (
        <>
          <p id={labelId}>
            <FormattedMessage
              defaultMessage="Give the font a name:"
              description="Above the field for the name"
              id="pq.fonts.custom.name"
            />
          </p>
          <FontNameInput fontManager={fontManager} isCustom labelId={labelId} name={name} onChange={setName} />
          <FontPreview fallback={fallback} file={file} />
          <FallbackFontChooser fallback={fallback} onChange={setFallback} />
        </>
      )}
      <AddFontButton disabled={!file || !name || loading} onClick={handleAdd} />
    </>
  );
}

/**
 * A component of its own because hooks cannot be called conditionally: useTemporaryFont needs a
 * file, and there is none until one is chosen.
 */
function FontPreview({ fallback, file }: { fallback: string; file: File }) {
  return <FontPlayground family={`${useTemporaryFont(file)}, ${fallback}`} />;
}
