/*
 * Builds small notices straight in the DOM, outside React, and removes them after a time or on a
 * click. `show` returns the element, which serves as the handle for `dismiss`; `followService`
 * keeps such handles to take a notice back early. The lists of notices and timers are static and
 * so shared by the whole page.
 */
import { buttonLabels } from "#widgets/buttons/labels.ts";
import { formatText } from "../../lib/format-text.ts";

const colours = { info: "#2196F3", warning: "#FF9800", error: "#F44336", success: "#4CAF50" };
type Kind = keyof typeof colours;

const DEFAULT_DURATION = 5000;
/**
 * Used by both the animations and the removal timer in `dismiss`, so that a notice leaves the page
 * when its slide ends.
 */
const SLIDE = 300;
/**
 * Each animation names only one end; the other is the notice's own style.
 */
const KEYFRAMES = `
@keyframes slideIn { from { transform: translateX(100%); opacity: 0; } }
@keyframes slideOut { to { transform: translateX(100%); opacity: 0; } }`;

/** Short texts in the corner of the window. They lie over each other, the newest on top. */
export class NotificationToast {
  private static notifications: HTMLElement[] = [];
  private static timeouts: ReturnType<typeof setTimeout>[] = [];

  /** With `act`, a click on the text does something. */
  static show(kind: Kind, text: string, duration = DEFAULT_DURATION, act?: () => void): HTMLElement {
    const notice = document.createElement("div");
    notice.className = `notification notification-${kind}`;
    notice.setAttribute("role", "status");
    notice.dir = "auto";
    // A string is appended as a text node, so markup in a username shows as plain characters.
    notice.append(act ? NotificationToast.textButton(text, act) : text);
    Object.assign(notice.style, {
      position: "fixed",
      top: "20px",
      right: "20px",
      zIndex: "9999",
      display: "flex",
      gap: "12px",
      alignItems: "center",
      boxSizing: "border-box",
      maxWidth: "min(400px, 100vw - 40px)",
      padding: "12px 16px",
      borderRadius: "4px",
      backgroundColor: NotificationToast.getColor(kind),
      boxShadow: "0 2px 8px rgba(0, 0, 0, 0.3)",
      color: "white",
      fontSize: "14px",
      fontWeight: "bold",
      overflowWrap: "anywhere",
      animation: `slideIn ${SLIDE}ms ease-out`,
    });
    NotificationToast.addKeyframes();
    notice.append(NotificationToast.closeButton(notice));
    document.body.append(notice);
    NotificationToast.notifications.push(notice);
    // A duration of 0 sets no timer, and the notice stays until something dismisses it. With the
    // default it starts to slide out after 5000 ms and is gone at about 5300.
    if (duration > 0) {
      NotificationToast.timeouts.push(setTimeout(() => NotificationToast.dismiss(notice), duration));
    }
    return notice;
  }

  static info(text: string, duration?: number, act?: () => void): HTMLElement {
    return NotificationToast.show("info", text, duration, act);
  }
  static warning(text: string, duration?: number): HTMLElement {
    return NotificationToast.show("warning", text, duration);
  }
  static error(text: string, duration?: number): HTMLElement {
    return NotificationToast.show("error", text, duration);
  }
  static success(text: string, duration?: number): HTMLElement {
    return NotificationToast.show("success", text, duration);
  }

  /**
   * A second call for the same notice does no harm: removing a detached element does nothing, and
   * the filter finds nothing to drop.
   */
  static dismiss(notice: HTMLElement): void {
    // `forwards` holds the last frame, or the notice could flash back before the timer removes it.
    notice.style.animation = `slideOut ${SLIDE}ms ease-in forwards`;
    setTimeout(() => {
      notice.remove();
      NotificationToast.notifications = NotificationToast.notifications.filter((other) => other !== notice);
    }, SLIDE);
  }

  static clearAll(): void {
    for (const notice of NotificationToast.notifications) notice.remove();
    NotificationToast.notifications = [];
  }

  /**
   * Stops the pending timers before removing the notices at once, without the slide.
   */
  static cleanup(): void {
    for (const timeout of NotificationToast.timeouts) clearTimeout(timeout);
    NotificationToast.timeouts = [];
    NotificationToast.clearAll();
  }

  static getColor(kind: string): string {
    // `hasOwn` keeps inherited names such as "toString" from counting as a kind; unknown kinds get
    // the info colour.
    return Object.hasOwn(colours, kind) ? colours[kind as Kind] : colours.info;
  }

  private static addKeyframes(): void {
    // The id marks the styles as present, so they are added once however many notices follow.
    if (document.getElementById("notification-styles")) return;
    const style = document.createElement("style");
    style.id = "notification-styles";
    style.textContent = KEYFRAMES;
    document.head.append(style);
  }

  private static textButton(text: string, act: () => void): HTMLElement {
    const button = document.createElement("button");
    button.type = "button";
    button.textContent = text;
    const plain = { padding: "0", border: "none", background: "none", color: "inherit", font: "inherit" };
    Object.assign(button.style, plain, { textAlign: "start", textDecoration: "underline", cursor: "pointer" });
    // The click runs `act` but doesn't close the notice; that is left to the caller or the close
    // button.
    button.addEventListener("click", act);
    return button;
  }

  private static closeButton(notice: HTMLElement): HTMLElement {
    const button = document.createElement("button");
    button.type = "button";
    button.textContent = "×";
    // Gives screen readers a word in place of the "×" sign.
    button.setAttribute("aria-label", formatText(buttonLabels.close));
    Object.assign(button.style, {
      padding: "0",
      border: "none",
      background: "none",
      color: "inherit",
      font: "inherit",
      fontSize: "20px",
      lineHeight: "1",
      cursor: "pointer",
    });
    button.addEventListener("click", () => NotificationToast.dismiss(notice));
    return button;
  }
}
