/*
 * Shows one font of the project as a row with its name drawn in its own family, its size or the
 * words "System font", and its buttons. Export turns the stored bytes back into a file, while
 * deletion is left to the parent, which knows the font's position. The row keeps no state.
 */
import exportSvg from "lucide-static/icons/download.svg?raw";
import deleteSvg from "lucide-static/icons/trash-2.svg?raw";
import { FormattedMessage, type MessageDescriptor, useIntl } from "react-intl";
import { toCssFamily } from "#paint-editor/store/fonts.ts";
import type { FontRecord } from "#runtime/fonts/font-manager.ts";
import { buttonLabels } from "#widgets/buttons/labels.ts";
import { RoundButton } from "#widgets/buttons/round-button.tsx";
import { whiteIcon } from "#widgets/icons/index.ts";
import { downloadBlob } from "../../../lib/download-blob.ts";
import { formatFontSize } from "./font-file.ts";
import styles from "./fonts-modal.module.css";

const messages = {
  delete: {
    id: "pq.fonts.delete",
    defaultMessage: 'Are you sure you want to delete "{font}"? Any vector costumes will use the fallback font instead.',
    description: "Question before a font is taken out of the project",
  },
} satisfies Record<string, MessageDescriptor>;

/**
 * Made once when the module loads, and shared by the rows.
 */
const icons = { export: whiteIcon(exportSvg), delete: whiteIcon(deleteSvg) };

interface Props {
  font: FontRecord;
  onDelete: () => void;
}

/** A font of the project. */
export function FontListItem({ font, onDelete }: Props) {
  const { data, family, format, name, system } = font;
  const intl = useIntl();
  // Reached just from the button that system fonts do not get, as they have no file to give out. A
  // font "Note" of the format "woff2" is saved as "Note.woff2" with the type "font/woff2".
  const handleExport = () => {
    const bytes = data as Uint8Array<ArrayBuffer>;
    downloadBlob(`${name}.${format}`, new Blob([bytes], { type: `font/${format}` }));
  };
  // confirm holds up the page until it is answered, so the list cannot change between the question
  // and onDelete.
  const handleDelete = () => {
    if (confirm(intl.formatMessage(messages.delete, { font: name }))) onDelete();
  };
  return (
    <div className={styles.font}>
      <div className={styles.fontText}>
        <div className={styles.fontName} style={{ fontFamily: toCssFamily(family) }} title={family}>
          {name}
        </div>
        {system ? (
          <FormattedMessage defaultMessage="System font" description="Kind of a font" id="pq.fonts.system" />
        ) : (
          formatFontSize(data?.byteLength ?? 0)
        )}
      </div>
      {!system && (
        <RoundButton onClick={handleExport}>
          <img alt={intl.formatMessage(buttonLabels.export)} draggable={false} src={icons.export} />
        </RoundButton>
      )}
      <RoundButton onClick={handleDelete}>
        <img alt={intl.formatMessage(buttonLabels.delete)} draggable={false} src={icons.delete} />
      </RoundButton>
    </div>
  );
}
