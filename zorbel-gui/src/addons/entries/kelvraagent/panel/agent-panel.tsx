import { useEffect, useState } from "react";
import { createPortal } from "react-dom";
import { classNames } from "#widgets/class-names.ts";
import { contextAttachment } from "../attachments/block-attachments.ts";
import { SelectionHint } from "../attachments/selection-hint.tsx";
import { useBlockRangeSelection } from "../attachments/use-block-range-selection.ts";
import { useJumpToBlock } from "../attachments/use-jump-to-block.ts";
import { useAgentBridge } from "../bridge/use-agent-bridge.ts";
import { useAgentChat } from "../chat/use-agent-chat.ts";
import { AttachmentPreviewHost } from "../composer/attachment-preview.tsx";
import { Composer } from "../composer/composer.tsx";
import { usePersistentState } from "../stores/stored.ts";
import { useAgentStore } from "../stores/use-agent-store.ts";
import { useChatSessions } from "../stores/use-chat-sessions.ts";
import { FloatingWindow } from "../window/floating-window.tsx";
import { SessionSidebar } from "../window/session-sidebar.tsx";
import { centred, defaultWindowRect, smallestWindow } from "../window/window-rect.ts";
import type { PanelProps } from "./kelvra-agent.tsx";
import shell from "./shell.module.css";
import theme from "./theme.module.css";
import { TopBar } from "./top-bar.tsx";

const NAME = "KelvraAgent";
/** Narrower than this, the chats have no room beside the conversation. */
const COMPACT = 760;

/** The agent's window. It works on while the window is closed. */
export function AgentPanel({ addedContext, direction, isOpen, onClose, themeMode, vm, workspace }: PanelProps) {
  const [rect, setRect] = usePersistentState("KELVRAAGENT_CONTAINER_INFO", defaultWindowRect);
  const [enableReasoning, setEnableReasoning] = usePersistentState("KELVRAAGENT_ENABLE_REASONING", false);
  const isCompact = rect.width < COMPACT;

  const agents = useAgentStore();
  const sessions = useChatSessions(isCompact);
  const { appendSessionSnapshot, messages, updateSessionMessages } = sessions;
  const chat = useAgentChat({
    messages,
    currentAgent: agents.currentAgent,
    updateSessionMessages,
    appendSessionSnapshot,
    enableReasoning,
    vm,
  });
  const { setAttachments } = chat;
  useEffect(() => {
    if (addedContext) setAttachments((latest) => [...latest, contextAttachment(addedContext, vm)]);
  }, [addedContext, setAttachments, vm]);
  const bridge = useAgentBridge(vm);
  const { handleOpenAttachment, previewAttachment, setPreviewAttachment } = useJumpToBlock(vm, workspace);
  const selection = useBlockRangeSelection({
    vm,
    workspace,
    onRangeSelected: (attachment) => setAttachments((latest) => [...latest, attachment]),
    onSelectionError: (reason) => alert(reason),
  });
  const [isExpanded, setExpanded] = useState(false);

  // It opens in the middle, wherever it was moved to before.
  useEffect(() => {
    if (isOpen) setRect((last) => centred(last, { width: innerWidth, height: innerHeight }));
  }, [isOpen, setRect]);

  if (!isOpen) return null;
  const { isLeftPanelOpen, setIsLeftPanelOpen } = sessions;
  const sidebar = (
    <SessionSidebar
      sessions={sessions.sessions}
      currentSessionId={sessions.currentSessionId}
      isFull={sessions.areSessionsFull}
      onNewChat={sessions.handleNewChat}
      onSelectSession={(id) => {
        sessions.handleSelectSession(id);
        if (isCompact) setIsLeftPanelOpen(false);
      }}
      onDeleteSession={sessions.handleDeleteSession}
      bridgeEnabled={bridge.bridgeConfig?.enabled}
      bridgePort={bridge.bridgeConfig?.port}
      bridgeStatus={bridge.bridgeStatus}
      bridgeLastError={bridge.bridgeLastError}
      onToggleBridge={() => void bridge.toggleBridge?.()}
    />
  );
  return createPortal(
    <FloatingWindow
      id="kelvraagent"
      title={NAME}
      minWidth={smallestWindow.width}
      minHeight={smallestWindow.height}
      borderRadius={8}
      themeMode={themeMode}
      direction={direction}
      containerInfo={rect}
      onClose={onClose}
      onMinimize={onClose}
      onSizeChange={setRect}
    >
      <div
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
            currentModel={agents.currentAgent}
            onSelectModel={agents.setCurrentModelId}
            session={sessions.currentSession}
            onOpenSettings={() => agents.setShowSettings(true)}
          />
          <SelectionHint visible={selection.isSelecting} />
          <Composer
            inputText={chat.inputText}
            setInputText={chat.setInputText}
            attachments={chat.attachments}
            setAttachments={chat.setAttachments}
            onSend={() => void chat.handleSend()}
            onStopGenerating={chat.handleStopGenerating}
            onStartBlockSelection={selection.startSelecting}
            onCancelBlockSelection={selection.cancelSelecting}
            isSelectingBlocks={selection.isSelecting}
            enableReasoning={enableReasoning}
            onToggleReasoning={() => setEnableReasoning(!enableReasoning)}
            onOpenAttachment={(attachment) => void handleOpenAttachment(attachment)}
            isGenerating={chat.isGenerating}
            isExpanded={isExpanded}
            onToggleExpanded={() => setExpanded(!isExpanded)}
            vm={vm}
          />
          <AttachmentPreviewHost
            previewAttachment={previewAttachment}
            onClosePreview={() => setPreviewAttachment(null)}
          />
        </main>
        {isLeftPanelOpen && isCompact && (
          <div className={shell.drawerOverlay} onClick={() => setIsLeftPanelOpen(false)}>
            <div className={shell.historyDrawer} onClick={(event) => event.stopPropagation()}>
              {sidebar}
            </div>
          </div>
        )}
      </div>
    </FloatingWindow>,
    document.body,
  );
}
