/*
 * Adds a font that the project knows by name alone, so no file is read and no asset is made. The
 * name field keeps the name in this component's state, and as soon as it is not empty a preview
 * and the fallback choice appear.
 */
import { useId, useState } from "react";
import { FormattedMessage } from "react-intl";
import type { FontManager } from "#runtime/fonts/font-manager.ts";
import { fontFamilies } from "#runtime/svg/index.ts";
import { AddFontButton, FallbackFontChooser, FontPlayground } from "./font-choices.tsx";
import { FontNameInput } from "./font-name-input.tsx";

interface Props {
  fontManager: FontManager;
  onClose: () => void;
}

/** Adds a font of the computer, by its name. */
export function AddSystemFont({ fontManager, onClose }: Props) {
  const [name, setName] = useState("");
  const [fallback, setFallback] = useState<string>(fontFamilies.SANS_SERIF);
  const labelId = useId();
  // Pressing the button takes the focus from the name field first. The field's blur handler then
  // changes the name into an unused one, and that is the name added here.
  const handleAdd = () => {
    fontManager.addSystemFont(name, fallback);
    onClose();
  };
  return (
    <>
      <p id={labelId}>
        <FormattedMessage
          defaultMessage="Type in the name of any font built in to your computer. The font may not appear correctly for everyone."
          description="Above the field for a font's name"
          id="pq.fonts.system.name"
        />
      </p>
      <FontNameInput
        fontManager={fontManager}
        labelId={labelId}
        name={name}
        placeholder="Wingdings"
        onChange={setName}
      />
      {name && (
        <>
          {/* Many names are none without quotes, as "Source Sans 3". */}
          <FontPlayground family={`${JSON.stringify(name.trim())}, ${fallback}`} />
          <FallbackFontChooser fallback={fallback} onChange={setFallback} />
        </>
      )}
      <AddFontButton disabled={!name} onClick={handleAdd} />
    </>
  );
}
