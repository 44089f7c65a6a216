import type { BlockSvg } from "../blocks/block-svg.ts";
import { kit } from "../kit.ts";
import type { Declaration } from "../procedures/declaration.ts";
import { FieldTextInput } from "./field-text-input.ts";
import { html } from "./popup.ts";

declare module "../kit.ts" {
  interface Kit {
    FieldTextInputRemovable: typeof FieldTextInputRemovable;
  }
}

/** A text of the custom block that is being defined; its editor carries a button that takes the part away. */
export class FieldTextInputRemovable extends FieldTextInput {
  override showEditor_(event?: Event): void {
    super.showEditor_(event);
    const button = html("button", "blocklyTextRemove");
    button.style.backgroundColor = this.declaration_.colourTertiary_;
    button.addEventListener("pointerdown", (press) => {
      press.preventDefault();
      press.stopPropagation();
      this.declaration_.removeFieldCallback?.(this);
    });
    kit.WidgetDiv.DIV?.append(button);
  }

  /** The custom block itself. The name of an argument stands in a block of its own. */
  get declaration_(): Declaration {
    const source = this.getSourceBlock() as BlockSvg;
    return (source.getParent() ?? source) as Declaration;
  }
}
