import type { JSHandle, Locator, Page } from "playwright-core";
import type { VirtualMachine } from "#runtime/vm.ts";
import { openPage } from "#testing/page.ts";
import type { AddonHooksRecord } from "../../lib/addon-hooks.ts";
import type { AppStore, EditorAction } from "../../reducers/store.ts";
import type { StoredSettings } from "../settings-store.ts";
import type { TestPage } from "./page.ts";

export interface Look {
  /** The parts of the editor stand in movable windows, as users have them at first, or in columns. */
  windows?: boolean;
  locale?: string;
  theme?: "light" | "dark";
}

/** What functions that run in the page get. */
export interface EditorParts {
  vm: VirtualMachine;
  store: AppStore;
  hooks: AddonHooksRecord;
}

export interface OpenedEditor {
  page: Page;
  /** Runs a function in the page: `editor.evaluate(({ vm }) => vm.editingTarget!.getName())`. */
  editor: JSHandle<EditorParts>;
  /** The elements of a class of the editor's, named without its generated end: "stage-header_stage-size-row". */
  part(name: string): Locator;
  dispatch(action: EditorAction): Promise<void>;
  /** Puts blocks into the code area, written as XML: `<block type="looks_show"/>`. */
  addBlocks(xml: string): Promise<void>;
  /** Does what the settings window does: `change("hello", { enabled: false })`. */
  change(id: string, settings: StoredSettings): Promise<void>;
  /** What was not caught, failures of add-ons included. */
  errors: string[];
}

declare const testPage: TestPage;

/** Opens the editor with exactly these add-ons on, each with the settings that are not to have their defaults. */
export async function openEditor(
  addons: Record<string, StoredSettings>,
  { windows = true, locale = "en", theme = "light" }: Look = {},
): Promise<OpenedEditor> {
  const address = new URLSearchParams({
    addons: Object.keys(addons).join(),
    settings: JSON.stringify(addons),
    windows: String(windows),
    locale,
    theme,
  });
  const { page, errors } = await openPage(`zorbel-gui/src/addons/testing/editor.html?${address}`);
  const editor = await page.evaluateHandle(() => testPage.started);
  return {
    page,
    editor,
    dispatch: (action) => editor.evaluate(({ store }, sent) => store.dispatch(sent as EditorAction), action as object),
    addBlocks: (xml) =>
      editor.evaluate(({ hooks: { blockly: kit, blocklyWorkspace } }, text) => {
        kit!.Xml.domToWorkspace(kit!.Xml.textToDom(text), blocklyWorkspace!);
        kit!.Events.flush();
      }, `<xml>${xml}</xml>`),
    part: (name) => page.locator(`[class^="${name}_"]`),
    change: (id, settings) => page.evaluate((values) => testPage.change(...values), [id, settings] as const),
    errors,
  };
}
