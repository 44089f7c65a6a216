/*
 * Joins the conversation, the text box, the chat history, the settings and the selection of blocks
 * into one floating window on the document's body. The sessions hold the messages, the chat hook
 * writes to them through the functions passed to it, and the revert hook takes messages and
 * project back with the help of their snapshots. What it brings back goes into the chat hook's
 * text box and attachments. Window size, missing key and running reply are worked out from these
 * hooks at each render and decide what is shown.
 */
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { classNames } from "#widgets/class-names.ts";
import { AddonHooks } from "../../../../lib/addon-hooks.ts";
import { openRestorePointModal } from "../../../../reducers/modals.ts";
import { SelectionHint } from "../attachments/selection-hint.tsx";
import { useBlockRangeSelection } from "../attachments/use-block-range-selection.ts";
import { useJumpToBlock } from "../attachments/use-jump-to-block.ts";
import { useAgentBridge } from "../bridge/use-agent-bridge.ts";
import { canAsk } from "../chat/messages.ts";
import { useAgentChat } from "../chat/use-agent-chat.ts";
import { AttachmentPreviewHost } from "../composer/attachment-preview.tsx";
import { Composer } from "../composer/composer.tsx";
import { MessageList } from "../conversation/message-list.tsx";
import { forgetUnfinishedAgents } from "../settings/agent-form.tsx";
import { SettingsCenter } from "../settings/settings-center.tsx";
import { usePersistentState } from "../stores/stored.ts";
import { useAgentStore } from "../stores/use-agent-store.ts";
import { useChatSessions } from "../stores/use-chat-sessions.ts";
import { msg } from "../texts.ts";
import { FloatingWindow } from "../window/floating-window.tsx";
import { SessionSidebar } from "../window/session-sidebar.tsx";
import { usePageSize } from "../window/use-page-size.ts";
import { centred, defaultWindowRect, liesOver, pulledBack, smallestWindow } from "../window/window-rect.ts";
import type { PanelProps } from "./kelvra-agent.tsx";
import { FailureNotice, Notice } from "./notices.tsx";
import shell from "./shell.module.css";
import theme from "./theme.module.css";
import { TopBar } from "./top-bar.tsx";
import { useRevert } from "./use-revert.ts";

const NAME = "KelvraAgent";
/** Narrower than this, the chats have no room beside the conversation. */
const COMPACT = 760;
/** The chats take this much of it. */
const SIDEBAR = 284;
/** In a panel lower or narrower than this, the settings stand in one column. */
const LOW = 560;
const NARROW = 600;

/**
 * Does nothing as long as there is no store.
 */
const showRestorePoints = () => AddonHooks.appStateStore?.dispatch(openRestorePointModal());

/** The agent's window. It works on while the window is closed. */
export function AgentPanel(props: PanelProps) {
  const { added, direction, isOpen, onAddedTaken, onBusyChange, onClose, onThemeModeChange, themeMode, vm, workspace } =
    props;
  const [rect, setRect] = usePersistentState("KELVRAAGENT_CONTAINER_INFO", defaultWindowRect);
  const [enableReasoning, setEnableReasoning] = usePersistentState("KELVRAAGENT_ENABLE_REASONING", false);
  const [isExpanded, setExpanded] = useState(false);
  /** Another conversation begins at its end. One that the first message has just made is not another one. */
  const [listKey, setListKey] = useState(0);
  const page = usePageSize();
  // A large window fills a small page, and no more.
  const width = Math.min(rect.width, page.width);
  // Judged by the width that is shown and not by the stored one: a window stored at 900 is compact
  // on a page of 700.
  const isCompact = width < COMPACT;

  const agents = useAgentStore();
  const sessions = useChatSessions(isCompact);
  const { appendSessionSnapshot, currentSessionId, messages, rollbackToMessage, updateSessionMessages } = sessions;
  const { currentAgent } = agents;
  // It gets the bare selection of a session and not the openSession defined further down, which
  // would also change listKey and build the message list anew.
  const chat = useAgentChat({
    currentSessionId,
    openSession: sessions.handleSelectSession,
    messages,
    currentAgent,
    updateSessionMessages,
    appendSessionSnapshot,
    enableReasoning,
    wasLeftOpen: props.wasLeftOpen,
    vm,
  });
  const { answeredSessionId, isGenerating, setAttachments, setInputText } = chat;
  const bridge = useAgentBridge(vm);
  const { handleOpenAttachment, previewAttachment, setPreviewAttachment, shownArea } = useJumpToBlock(vm, workspace);
  const selection = useBlockRangeSelection({
    vm,
    workspace,
    // Appends to the latest list, because attachments may have changed since the selection began.
    onRangeSelected: (attachment) => setAttachments((latest) => [...latest, attachment]),
    onSelectionError: (reason) => alert(reason),
  });
  // An area being selected goes before one that a jump has shown. If the window covers it, the
  // window becomes see-through and the hint is told that it stands alone.
  const isInTheWay = liesOver(rect, selection.area ?? shownArea);
  /** The message that came back into the text box last. Whatever else stands there was written since. */
  const broughtBack = useRef("");
  const reverting = useRevert({
    vm,
    findSnapshot: sessions.findSnapshot,
    rollbackToMessage,
    stop: chat.handleStopGenerating,
    onReverted: (inputText, attachments) => {
      // Read before the ref is overwritten: the updater below may run later, and would then
      // compare the box with the new text instead of the previous one.
      const before = broughtBack.current;
      broughtBack.current = inputText;
      // An empty box, or one that still holds just what came back last time, is replaced. Anything
      // else is kept behind an empty line. If "A" came back and then "B" does, the box holds "B";
      // if somebody had changed "A" to "C" in between, it holds "B", an empty line and "C".
      setInputText((written) => (written && written !== before ? `${inputText}\n\n${written}` : inputText));
      // Unlike the text, attachments that were waiting here are replaced and not joined.
      setAttachments(attachments);
    },
  });

  useEffect(() => onBusyChange(isGenerating), [isGenerating, onBusyChange]);

  // It opens in the middle, wherever it was moved to before, and is not seen there first.
  const staysInPlace = useRef(props.wasLeftOpen);
  useLayoutEffect(() => {
    // The ref spares a window that was left open from being centred in the first run. It is
    // cleared right after, so closing and opening the window again does centre it.
    if (isOpen && !staysInPlace.current) setRect((last) => centred(last, { width: innerWidth, height: innerHeight }));
    staysInPlace.current = false;
  }, [isOpen, setRect]);
  // Runs again when the page changes its size, so the place is corrected then too.
  useEffect(() => setRect((last) => pulledBack(last, page)), [page, setRect]);

  useEffect(() => {
    if (!added.length) return;
    // Reported as taken before the import has finished. This run already holds the list, and a
    // second run in the meantime would attach the same things twice.
    onAddedTaken();
    void import("../attachments/block-attachments.ts").then(({ contextAttachment }) => {
      setAttachments((latest) => [...latest, ...added.map((context) => contextAttachment(context, vm))]);
    });
  }, [added, onAddedTaken, setAttachments, vm]);

  // Has to stay below all the hooks, since React needs the same ones in each render. Their state
  // thus survives while nothing is drawn.
  if (!isOpen) return null;

  // Opens the settings at the agent in use, or at none when it is not found. The button in the top
  // bar only shows the settings and leaves the edited agent as it is.
  const openSettings = () => {
    agents.setEditingAgent(agents.agents.find(({ id }) => id === currentAgent?.agentId) ?? null);
    agents.setShowSettings(true);
  };
  const close = () => {
    // Otherwise a selection that was begun would go on without its window. Minimizing comes
    // through here as well.
    selection.cancelSelecting();
    onClose();
  };
  const closeSettings = () => {
    forgetUnfinishedAgents();
    agents.setShowSettings(false);
    agents.setEditingAgent(null);
  };
  // Whoever names a provider of his own may need none, and for one that cannot be asked it is of no use.
  const canUseKey = currentAgent && canAsk(currentAgent.provider) && !currentAgent.provider.startsWith("custom");
  // Until the keys have been read, an empty key does not mean that there is none, and the notice
  // would appear too early.
  const needsKey = agents.areKeysRead && canUseKey && !currentAgent.apiKey;
  const handleSend = () => {
    // The project that the message is about is not there yet.
    if (reverting.isReverting) return;
    // An outcome comes first among the notices and would hide whatever this message leads to.
    reverting.forgetOutcome();
    // Without a key the chat is not called at all, so the message stays in the text box.
    if (needsKey) openSettings();
    else void chat.handleSend();
  };

  const { isLeftPanelOpen, setIsLeftPanelOpen } = sessions;
  const openSession = (id: string) => {
    sessions.handleSelectSession(id);
    // The new key makes React build the message list afresh. Closing the chats afterwards matters
    // in a compact window, where they lie over the conversation.
    setListKey((key) => key + 1);
    if (isCompact) setIsLeftPanelOpen(false);
  };

  const deleteSession = async (id: string) => {
    // A reply that is still coming in would bring it back.
    if (id === answeredSessionId) await chat.handleStopGenerating();
    sessions.handleDeleteSession(id);
  };

  // The settings get only what the chats leave over. At a width of 800 with the chats open that is
  // 800 − 284 = 516, which is under 600, so they stand in one column though the window is not
  // compact.
  const panelWidth = isLeftPanelOpen && !isCompact ? width - SIDEBAR : width;

  const isAnswered = answeredSessionId === currentSessionId;
  // Only the last message counts, so a failure disappears as soon as another message follows it.
  // An empty chat has none.
  const failure = isGenerating ? undefined : messages.at(-1)?.failure;
  // At most one notice is shown, and the first case that fits wins: the outcome of going back, a
  // reply running in another chat, a missing key, then the failure of the last message.
  const notice = () => {
    if (reverting.outcome) {
      const ok = [msg("window.ok"), reverting.forgetOutcome] as const;
      const showKept = [msg("window.restore-points"), showRestorePoints] as const;
      // While going back is still under way there is no button to press. Afterwards the restore
      // points are offered only if something was kept there.
      const actions = reverting.isReverting ? [] : reverting.isKept ? [ok, showKept] : [ok];
      return <Notice text={reverting.outcome} actions={actions} />;
    }
    // The id is tested as well, because isAnswered is also false when no chat is being answered.
    if (answeredSessionId && !isAnswered) {
      const goThere = () => openSession(answeredSessionId);
      return <Notice text={msg("window.busy-elsewhere")} actions={[[msg("window.go-there"), goThere]]} />;
    }
    if (needsKey) return <Notice text={msg("window.needs-key")} actions={[[msg("window.enter-key"), openSettings]]} />;
    if (!failure) return null;
    return (
      <FailureNotice
        failure={failure}
        onNewChat={() => openSession("")}
        onOpenSettings={openSettings}
        onSendAgain={chat.handleSendAgain}
      />
    );
  };

  // Used in one of two places, beside the conversation or in the drawer over it. The two
  // conditions differ in isCompact, so it is never drawn twice.
  const sidebar = (
    <SessionSidebar
      sessions={sessions.sessions}
      currentSessionId={currentSessionId}
      isFull={sessions.areSessionsFull}
      onNewChat={() => openSession("")}
      onSelectSession={openSession}
      onDeleteSession={deleteSession}
      bridgeEnabled={bridge.bridgeEnabled}
      bridgePort={bridge.bridgePort}
      bridgeStatus={bridge.bridgeStatus}
      bridgeLastError={bridge.bridgeLastError}
      onToggleBridge={bridge.toggleBridge}
    />
  );

  // The language is the key of the element inside the window, so another language builds the
  // contents anew, while the draft and the running reply live in the hooks above and stay. In the
  // drawer, clicks on the chats are stopped from reaching the overlay, which would close it.
  return createPortal(
    <>
      <FloatingWindow
        id="kelvraagent"
        title={NAME}
        minWidth={smallestWindow.width}
        minHeight={smallestWindow.height}
        borderRadius={8}
        themeMode={themeMode}
        direction={direction}
        isHidden={props.isHidden}
        containerInfo={rect}
        isSeeThrough={isInTheWay}
        onClose={close}
        onMinimize={close}
        onSizeChange={setRect}
      >
        <div
          key={props.language}
          className={classNames(
            shell.appShell,
            theme.themeRoot,
            themeMode === "dark" ? theme.themeDark : theme.themeLight,
          )}
        >
          {isLeftPanelOpen && !isCompact && sidebar}
          <main className={shell.mainPanel}>
            <TopBar
              isCompact={isCompact}
              isHistoryShown={isLeftPanelOpen}
              onToggleHistory={() => setIsLeftPanelOpen(!isLeftPanelOpen)}
              models={agents.flattenedModels}
              currentModel={currentAgent}
              onSelectModel={agents.setCurrentModelId}
              session={sessions.currentSession}
              onOpenSettings={() => agents.setShowSettings(true)}
            />
            <MessageList
              key={listKey}
              messages={messages}
              isGenerating={isGenerating && isAnswered}
              vm={vm}
              onOpenWorkspaceAttachment={handleOpenAttachment}
              onRestoreToUserMessage={reverting.revert}
              hasSnapshot={sessions.hasSnapshot}
            >
              {notice()}
            </MessageList>
            <Composer
              inputText={chat.inputText}
              setInputText={setInputText}
              attachments={chat.attachments}
              setAttachments={setAttachments}
              onSend={handleSend}
              onStopGenerating={() => void chat.handleStopGenerating()}
              onStartBlockSelection={selection.startSelecting}
              onCancelBlockSelection={selection.cancelSelecting}
              isSelectingBlocks={selection.isSelecting}
              enableReasoning={enableReasoning}
              onToggleReasoning={() => setEnableReasoning(!enableReasoning)}
              onOpenAttachment={handleOpenAttachment}
              isGenerating={isGenerating}
              isExpanded={isExpanded}
              onToggleExpanded={() => setExpanded(!isExpanded)}
              vm={vm}
            />
            <AttachmentPreviewHost
              previewAttachment={previewAttachment}
              onClosePreview={() => setPreviewAttachment(null)}
            />
            {agents.showSettings && (
              <SettingsCenter
                agents={agents.agents}
                areKeysForgotten={agents.areKeysForgotten}
                editingAgent={agents.editingAgent}
                onSaveAgent={(agent) => {
                  // The needsKey below is still the value from before this save, so it tells
                  // whether the key was missing. Saving an agent without a key leaves the settings
                  // open.
                  agents.handleSaveAgent(agent);
                  // Whoever came to enter the key wants to write a message.
                  if (needsKey && agent.apiKey) closeSettings();
                }}
                onDeleteAgent={agents.handleDeleteAgent}
                onExportAgent={agents.handleExportAgent}
                onImportAgent={agents.handleImportAgents}
                onEditAgent={agents.setEditingAgent}
                themeMode={themeMode}
                onThemeModeChange={onThemeModeChange}
                onClose={closeSettings}
                isCompact={panelWidth < NARROW || rect.height < LOW}
              />
            )}
          </main>
          {isLeftPanelOpen && isCompact && (
            <div className={shell.drawerOverlay} onClick={() => setIsLeftPanelOpen(false)}>
              <div className={shell.historyDrawer} onClick={(event) => event.stopPropagation()}>
                {sidebar}
              </div>
            </div>
          )}
        </div>
      </FloatingWindow>
      <SelectionHint
        area={selection.area}
        direction={direction}
        isAlone={isInTheWay}
        rect={rect}
        onCancel={selection.cancelSelecting}
      />
    </>,
    document.body,
  );
}
