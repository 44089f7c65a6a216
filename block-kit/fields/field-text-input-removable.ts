import type { BlockSvg } from "../blocks/block-svg.ts";
import { kit } from "../kit.ts";
import { FieldTextInput } from "./field-text-input.ts";
import { html } from "./popup.ts";

declare module "../kit.ts" {
  interface Kit {
    FieldTextInputRemovable: typeof FieldTextInputRemovable;
  }
}

/** A text of the custom block that is being defined; its editor carries a button that takes the part away. */
export class FieldTextInputRemovable extends FieldTextInput {
  protected override showEditor_(event?: Event): void {
    super.showEditor_(event);
    const button = html("button", "blocklyTextRemove");
    const source = this.getSourceBlock() as BlockSvg;
    button.style.backgroundColor = ((source.getParent() ?? source) as BlockSvg).colourTertiary_;
    button.addEventListener("pointerdown", (press) => {
      press.preventDefault();
      press.stopPropagation();
      const block = this.getSourceBlock() as (BlockSvg & { removeFieldCallback?(field: unknown): void }) | null;
      const owner = (
        block?.isShadow() || block?.type.startsWith("argument_editor_") ? block?.getParent() : block
      ) as typeof block;
      owner?.removeFieldCallback?.(this);
    });
    kit.WidgetDiv.DIV?.append(button);
  }
}
