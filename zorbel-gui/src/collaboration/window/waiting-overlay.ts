import styles from "./waiting-overlay.module.css";

interface Content {
  /** Large, and below it smaller. */
  title: string;
  detail: string;
  /** In percent; without it no bar shows. */
  progress?: number;
}

/** Covers the window while the members of a room wait for each other. There is at most one. */
export class WaitingOverlay {
  #element: HTMLElement | null = null;

  get isShown(): boolean {
    return this.#element !== null;
  }

  show({ title, detail, progress }: Content): void {
    this.#element ??= this.#make();
    const [titleLine, detailLine, bar] = this.#element.children as unknown as [HTMLElement, HTMLElement, HTMLElement];
    titleLine.textContent = title;
    detailLine.textContent = detail;
    bar.hidden = progress === undefined;
    (bar.firstElementChild as HTMLElement).style.width = `${progress ?? 0}%`;
  }

  remove(): void {
    this.#element?.remove();
    this.#element = null;
  }

  #make(): HTMLElement {
    const overlay = document.createElement("div");
    overlay.className = `response-wait-overlay ${styles.overlay}`;
    overlay.setAttribute("role", "status");
    overlay.dir = "auto";
    for (const name of [styles.title, styles.detail, styles.track]) {
      const part = document.createElement("div");
      part.className = name;
      overlay.append(part);
    }
    const fill = document.createElement("div");
    fill.className = styles.fill;
    overlay.lastElementChild!.append(fill);
    document.body.append(overlay);
    return overlay;
  }
}
