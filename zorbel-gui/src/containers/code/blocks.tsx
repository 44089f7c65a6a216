/*
 * Draws the code area and ties a CodeArea, which manages the workspace outside React, to the life
 * of the component. A layout effect makes it in the element that BlocksArea hands over; further
 * effects then tell it of theme, visibility and open dialogs. When the kit asks for a name, its
 * call becomes a request in the state, which Question shows and answers through the kit's
 * callback. The extension library and the custom block editor open by flags in the store and
 * report back to the area.
 */
import { type CSSProperties, useEffect, useLayoutEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useIntl } from "react-intl";
import type { Variable, VariableOptions } from "#block-kit/variables.ts";
import type { VariableType } from "#runtime/model/variable.ts";
import { LoadedDialog } from "#widgets/on-demand/loaded-dialog.tsx";
import { useFilter } from "#widgets/use-filter.ts";
import { BlocksView } from "../../components/code/blocks/blocks-view.tsx";
import { VariablePrompt } from "../../components/code/variable-prompt/variable-prompt.tsx";
import { blockEditorLoader } from "../../lib/block-editor/loader.ts";
import { DragConstants } from "../../lib/drag/drag-constants.ts";
import {
  EditorBackgroundTarget,
  getEditorBackgroundStyle,
  isEditorBackgroundShownIn,
} from "../../lib/editor-background/editor-background.ts";
import { codeHooks } from "../../lib/editor-hooks/code.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { closeCustomBlockEditor } from "../../reducers/custom-procedures.ts";
import { closeExtensionLibrary } from "../../reducers/modals.ts";
import { DropAreaHOC } from "../drag/drop-area-hoc.tsx";
import { dropBackpackScript } from "./backpack-drop.ts";
import { kitTexts } from "./block-texts.ts";
import { CodeArea } from "./code-area.ts";
import type { ConnectedBlocksProps } from "./connected-blocks.tsx";
import { CustomProcedures } from "./custom-procedures.tsx";

/**
 * The dynamic import keeps the library out of what must be loaded before the code area can be
 * drawn.
 */
const extensionLibrary = async () => (await import("../libraries/extension-library.tsx")).ExtensionLibrary;

/**
 * Made once, outside the component: a new component type in each render would make React mount the
 * area again and take the workspace's element away.
 */
const BlocksArea = DropAreaHOC([DragConstants.BACKPACK_CODE])(BlocksView);

/** A question of the block editor for the name of a variable, list or message. */
interface VariablePromptRequest {
  message: string;
  defaultValue: string;
  /**
   * The taken names are looked up when the user answers, not when the question is asked.
   */
  callback: (text: string, takenNames: string[], options: VariableOptions) => void;
  title: string;
  varType: VariableType;
  /** The one that gets another name. */
  variable?: Variable;
  /** The name is that of something new, which may belong to one sprite. */
  showVariableOptions: boolean;
  /** It may be a cloud variable, where there are some. */
  showCloudOption: boolean;
}

/** The code area with the dialogs that belong to it. */
export function Blocks({ canUseCloud, isVisible, options: { media }, theme, vm }: ConnectedBlocksProps) {
  const store = useEditorStore();
  const intl = useIntl();
  const element = useRef<HTMLElement>(null);
  /** What it looks like from the start; another look needs no other code area. */
  const look = useRef({ media, theme });
  // Null until the first layout effect has run. It is state rather than a ref so that the effects
  // below run again once the area exists.
  const [area, setArea] = useState<CodeArea | null>(null);
  const [prompt, setPrompt] = useState<VariablePromptRequest | null>(null);

  // A change of language makes a new area, since the texts are given to it at the start; the old
  // one is disposed of first. Theme and media are left out of the dependencies because setTheme
  // can change them in place.
  useLayoutEffect(() => {
    const kit = blockEditorLoader.get();
    const handlePromptStart: typeof kit.prompt = (message, defaultValue, callback, title, type, variable) => {
      const { RENAME_LIST_MODAL_TITLE, RENAME_VARIABLE_MODAL_TITLE, VARIABLE_MODAL_TITLE } = kit.Msg;
      // A rename may come without its variable and is then known only by the kit's title.
      const isRenaming = variable || title === RENAME_VARIABLE_MODAL_TITLE || title === RENAME_LIST_MODAL_TITLE;
      // For a new scalar variable both options are true. Renaming it turns showVariableOptions off
      // but leaves showCloudOption on, and a new message has neither.
      const request = {
        message,
        defaultValue,
        callback,
        title: title || VARIABLE_MODAL_TITLE,
        varType: (type ?? kit.SCALAR_VARIABLE_TYPE) as VariableType,
        variable,
        showVariableOptions: type !== kit.BROADCAST_MESSAGE_VARIABLE_TYPE && !isRenaming,
        // Questions of other kinds name no type.
        showCloudOption: type === kit.SCALAR_VARIABLE_TYPE,
      };
      // Whoever asks finds the question in the page right away.
      flushSync(() => setPrompt(request));
    };
    kit.prompt = handlePromptStart;
    const created = new CodeArea(store, vm, { element: element.current!, texts: kitTexts(intl), ...look.current });
    setArea(created);
    return () => created.dispose();
  }, [intl, store, vm]);

  // On the first run there is no area yet, so only the look is noted. When the area arrives this
  // runs again, and setTheme returns at once for the theme it already has.
  useLayoutEffect(() => {
    look.current = { media, theme };
    area?.setTheme(theme, media);
  }, [area, media, theme]);
  // A new area starts hidden, so it must be told even when isVisible has not changed. Coming after
  // the theme, this shows it in the right colours.
  useLayoutEffect(() => area?.setVisible(isVisible), [area, isVisible]);

  // Full screen counts as a dialog here, since popups of the code area should not stay open over
  // it either.
  const anyModalVisible = useEditorState(
    ({ zorbelGui: { modals, mode } }) => mode.isFullScreen || Object.values(modals).includes(true),
  );
  useEffect(() => {
    if (anyModalVisible) area?.closePopups();
  }, [area, anyModalVisible]);

  // The returned function withdraws the former answer before another value of canUseCloud is
  // provided.
  useEffect(() => codeHooks.provide({ canUseCloud: () => canUseCloud }), [canUseCloud]);

  const background = useEditorState((state) => state.zorbelGui.pq.editorBackground);
  const hasBackground = isEditorBackgroundShownIn(background, EditorBackgroundTarget.BLOCKS);
  const extensionLibraryVisible = useEditorState((state) => state.zorbelGui.modals.extensionLibrary);
  const customProceduresVisible = useEditorState((state) => state.zorbelGui.customProcedures.active);

  // The mutation goes to the store before My Blocks is refreshed and selected; the other way round
  // the palette would be built without it.
  const handleCustomProceduresClose = (mutation?: Element) => {
    store.dispatch(closeCustomBlockEditor(mutation));
    area?.showMyBlocks();
  };

  return (
    <>
      <BlocksArea
        componentRef={(container) => {
          // React calls this before it runs layout effects, which is why the effect above can rely
          // on the element.
          element.current = container;
        }}
        editorBackgroundActive={hasBackground}
        editorBackgroundStyle={hasBackground ? (getEditorBackgroundStyle(background) as CSSProperties) : undefined}
        onDrop={(drag) => void dropBackpackScript(vm, drag)}
        onFlyoutResizeMouseDown={(event) => area?.width.startFlyoutResize(event.nativeEvent)}
      />
      {prompt && <Question canUseCloud={canUseCloud} request={prompt} vm={vm} onClose={() => setPrompt(null)} />}
      {extensionLibraryVisible && (
        <LoadedDialog
          id="extensionLibrary"
          load={extensionLibrary}
          vm={vm}
          onCategorySelected={(id) => area?.handleCategorySelected(id)}
          onEnableProcedureReturns={() => area?.handleEnableProcedureReturns()}
          onRequestClose={() => store.dispatch(closeExtensionLibrary())}
        />
      )}
      {customProceduresVisible && <CustomProcedures options={{ media }} onRequestClose={handleCustomProceduresClose} />}
    </>
  );
}

interface QuestionProps {
  canUseCloud: boolean;
  request: VariablePromptRequest;
  vm: ConnectedBlocksProps["vm"];
  onClose: () => void;
}

/**
 * Cancelling only closes the question; the kit's callback is not called then.
 */
function Question({ canUseCloud, request, vm, onClose }: QuestionProps) {
  const { callback, defaultValue, message, title, variable, varType } = request;
  // Null means that no add-on describes the variable. Otherwise its title wins over the kit's, and
  // the options show even for a rename.
  const properties = useFilter(codeHooks.variableProperties, null, variable);
  // The question closes first. If the callback asks for something else, a later onClose would set
  // the prompt to null and wipe out the new request.
  const handlePromptCallback = (text: string, options: VariableOptions) => {
    // The answer may lead to another question.
    flushSync(onClose);
    // For a question without a type, varType is the scalar one, so the names of scalar variables
    // are given.
    callback(text, vm.runtime.getAllVarNamesOfType(varType), options);
  };
  // The cloud option needs both a question about a scalar variable and a project that may use the
  // cloud.
  return (
    <VariablePrompt
      defaultValue={defaultValue}
      isStage={vm.editingTarget?.isStage ?? false}
      label={message}
      showCloudOption={request.showCloudOption && canUseCloud}
      showListMessage={varType === blockEditorLoader.get().LIST_VARIABLE_TYPE}
      properties={properties}
      showVariableOptions={request.showVariableOptions || properties !== null}
      title={properties?.title ?? title}
      variable={variable}
      vm={vm}
      onCancel={onClose}
      onOk={handlePromptCallback}
    />
  );
}
