import type { Runtime } from "./runtime.ts";
import { STATUS_DONE } from "./status.ts";
import type { Thread } from "./thread.ts";

interface Question {
  text: string;
  thread: Thread;
  /** Sprites on screen ask in a bubble, all others above the answer field. */
  inBubble: boolean;
  resolve: () => void;
}

/** "Ask and wait": one question at a time; the stage shows it and sends the answer. */
export class Questions {
  answer = "";
  /** What has been typed so far, for a stage that is made anew meanwhile. */
  draft = "";
  private readonly waiting: Question[] = [];

  constructor(private readonly runtime: Runtime) {
    runtime.on("ANSWER", (answer: unknown) => this.take(String(answer ?? "")));
    runtime.on("PROJECT_STOP_ALL", () => this.withdraw(() => true));
  }

  /** The text that the stage is to show, or null. */
  get current(): string | null {
    const question = this.waiting[0];
    return question ? (question.inBubble ? "" : question.text) : null;
  }

  ask(text: string, thread: Thread): Promise<void> {
    return new Promise((resolve) => {
      this.waiting.push({ text, thread, inBubble: false, resolve });
      if (this.waiting.length === 1) this.show();
    });
  }

  private show(): void {
    const question = this.waiting[0];
    this.draft = "";
    if (!question) {
      this.runtime.emit("QUESTION", null);
      return;
    }
    const { text } = question;
    const { target } = question.thread;
    question.inBubble = target.visible && !target.isStage && target.drawableID !== null && text !== "";
    if (question.inBubble) this.runtime.bubbles.say(target, "say", text);
    this.runtime.emit("QUESTION", this.current);
  }

  private take(answer: string): void {
    const question = this.waiting.shift();
    if (!question) return;
    this.answer = answer;
    this.end(question);
    this.show();
  }

  private end(question: Question): void {
    if (question.inBubble) this.runtime.bubbles.remove(question.thread.target);
    question.resolve();
  }

  /** Once per frame: nobody waits for the answers to scripts that were stopped. */
  step(): void {
    if (this.waiting.length > 0) this.withdraw((thread) => thread.status === STATUS_DONE);
  }

  private withdraw(isGone: (thread: Thread) => boolean): void {
    const shown = this.waiting[0];
    for (const question of this.waiting.filter(({ thread }) => isGone(thread))) {
      this.waiting.splice(this.waiting.indexOf(question), 1);
      this.end(question);
    }
    if (shown && shown !== this.waiting[0]) this.show();
  }
}
