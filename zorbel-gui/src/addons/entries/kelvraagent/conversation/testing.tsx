/*
 * Mounts MessageList in a themed box of a given size and puts the function for it on the global
 * object, where scripts in the page can call it. Each show replaces the messages and the
 * generating flag but keeps the handlers and the root, so component state can last from one call
 * to the next.
 */
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import type { ChatMessage } from "../chat/types.ts";
import theme from "../panel/theme.module.css";
import { MessageList, type MessageListProps } from "./message-list.tsx";

/** Shows conversations without the agent's window around them, and keeps what was asked of that. */
export function openConversation({ width = 700, height = 560, dark = false, rtl = false } = {}) {
  const place = document.body.appendChild(document.createElement("div"));
  place.className = `${theme.themeRoot} ${dark ? theme.themeDark : theme.themeLight}`;
  place.dir = rtl ? "rtl" : "ltr";
  place.style.cssText = `display: flex; width: ${width}px; height: ${height}px; background: var(--ai-bg-app)`;
  const root = createRoot(place);
  const reverted: string[] = [];
  let props: MessageListProps = {
    messages: [],
    isGenerating: false,
    onOpenWorkspaceAttachment() {},
    onRestoreToUserMessage: (id) => void reverted.push(id),
    hasSnapshot: () => true,
  };
  return {
    reverted,
    show(messages: readonly ChatMessage[], isGenerating = false) {
      props = { ...props, messages, isGenerating };
      // React would otherwise render later; this way the page is up to date when show returns.
      flushSync(() => root.render(<MessageList {...props} />));
    },
  };
}

Object.assign(globalThis, { openConversation });
