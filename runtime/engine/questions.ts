import type { Target } from "../model/target.ts";
import type { Runtime } from "./runtime.ts";

interface Question {
  text: string;
  target: Target;
  /** Sprites on screen ask in a bubble, all others above the answer field. */
  inBubble: boolean;
  answered: (gotAnswer: boolean) => void;
}

/** "Ask and wait": one question at a time; the stage shows it and sends the answer. */
export class Questions {
  answer = "";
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

  ask(text: string, target: Target): Promise<void> {
    return new Promise((resolve) => {
      this.waiting.push({ text, target, inBubble: false, answered: () => resolve() });
      if (this.waiting.length === 1) this.show();
    });
  }

  private show(): void {
    const question = this.waiting[0];
    if (!question) {
      this.runtime.emit("QUESTION", null);
      return;
    }
    const { target, text } = question;
    question.inBubble = target.visible && !target.isStage && target.drawableID !== null && text !== "";
    if (question.inBubble) this.runtime.bubbles.say(target, "say", text);
    this.runtime.emit("QUESTION", this.current);
  }

  private take(answer: string): void {
    const question = this.waiting.shift();
    if (!question) return;
    this.answer = answer;
    this.end(question, true);
    this.show();
  }

  private end(question: Question, gotAnswer: boolean): void {
    if (question.inBubble) this.runtime.bubbles.remove(question.target);
    question.answered(gotAnswer);
  }

  /** Takes back the questions of scripts and targets that are gone. */
  withdraw(isGone: (target: Target) => boolean): void {
    const shown = this.waiting[0];
    for (const question of this.waiting.filter(({ target }) => isGone(target))) {
      this.waiting.splice(this.waiting.indexOf(question), 1);
      this.end(question, false);
    }
    if (shown && shown !== this.waiting[0]) this.show();
  }
}
