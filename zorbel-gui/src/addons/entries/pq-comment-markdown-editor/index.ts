/*
 * Gives each workspace comment a switch between its plain text and a formatted preview.
 * `readMarkdown` turns the text into pieces, `build` makes elements of them, and a `Preview` shows
 * these in a box in place of the textarea. The textarea stays the one source of the text, and the
 * preview is only ever made from it. The map `previews` lets changes by `setText` and the shortcut
 * find the preview of a comment.
 */
import type { WorkspaceComment } from "#block-kit/comments/comment.ts";
import type { CommentView } from "#block-kit/comments/comment-view.ts";
import { element } from "#runtime/util/element.ts";
import { latinKey } from "#widgets/latin-key.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { addonTranslationsReady } from "../../runtime/messages.ts";
import { addToComments } from "../../shared/add-to-comments.ts";
import { type Markup, readMarkdown } from "./markdown.ts";
import style from "./userstyle.css?inline";

type Mode = "edit" | "preview";

/** Pages that are linked or hold a picture learn nothing of the project. */
const guards: Readonly<Record<string, Record<string, string>>> = {
  a: { rel: "noopener noreferrer", target: "_blank" },
  img: { referrerpolicy: "no-referrer" },
};

/**
 * Strings go to `append` as they are and become text nodes, so "<b>" in a comment shows as these
 * three signs and is not read as HTML.
 */
function build(part: Markup): Node | string {
  if (typeof part === "string") return part;
  const made = document.createElement(part.tag);
  // The guards come first, so a picture has its referrer policy before `src` is set.
  // `readMarkdown` gives none of the guarded names, so nothing overrides them.
  const attributes = { ...guards[part.tag], ...part.attributes };
  for (const [name, value] of Object.entries(attributes)) made.setAttribute(name, value);
  made.append(...part.content.map(build));
  return made;
}

/** What a comment got: a switch, and a box that shows its text formatted. */
class Preview {
  mode: Mode = "edit";
  readonly #label = element("span", "pq-md-mode-indicator");
  readonly #button = element("button", "pq-md-toggle-button");
  readonly #toggle = element("div", "pq-md-toggle-container", this.#label, this.#button);
  readonly #box = element("div", "pq-md-preview-container");

  constructor(
    readonly view: CommentView,
    private readonly msg: AddonPublicAPI["msg"],
  ) {
    const { textarea } = view;
    this.#button.type = "button";
    this.#button.addEventListener("click", () => this.switchMode());
    // As the text runs.
    this.#box.dir = "auto";
    this.#box.addEventListener("dblclick", () => this.switchMode());
    this.#box.addEventListener("wheel", (event) => {
      // The text scrolls before the scripts do.
      if (this.#box.scrollHeight > this.#box.clientHeight && !event.ctrlKey) event.stopPropagation();
    });
    textarea.addEventListener("input", this.show);
    textarea.after(this.#box);
    textarea.parentElement!.append(this.#toggle);
    this.#showMode();
  }

  /**
   * True for the switch as well as the textarea, since the whole comment is searched.
   */
  get hasFocus(): boolean {
    return this.view.root.contains(document.activeElement);
  }

  switchMode(): void {
    this.mode = this.mode === "edit" ? "preview" : "edit";
    // Has to come before the call of `focus`, as a textarea with `display: none` can't take the
    // focus.
    this.#showMode();
    this.show();
    if (this.mode === "edit") this.view.textarea.focus({ preventScroll: true });
  }

  #showMode(): void {
    const { mode, msg } = this;
    const isPreview = mode === "preview";
    this.#label.textContent = msg(`${mode}-mode`);
    this.#label.classList.toggle("preview-mode", isPreview);
    this.#button.textContent = msg(`${mode}-button`);
    this.#button.title = msg(`${mode}-title`);
    this.#button.dataset.mode = mode;
    // An empty value hands `display` back to the style sheets.
    this.view.textarea.style.display = isPreview ? "none" : "";
    this.#box.style.display = isPreview ? "" : "none";
  }

  /**
   * An arrow function in a field stays the same function, so `remove` can take off the listener
   * that the constructor added. In edit mode the hidden box may be out of date; `switchMode` fills
   * it again on the way to the preview.
   */
  readonly show = (): void => {
    if (this.mode === "preview") this.#box.replaceChildren(...readMarkdown(this.view.textarea.value).map(build));
  };

  remove(): void {
    this.view.textarea.removeEventListener("input", this.show);
    this.view.textarea.style.display = "";
    this.#toggle.remove();
    this.#box.remove();
  }
}

async function userscript({ addon: { tab }, msg }: AddonPublicAPI): Promise<void> {
  const previews = new Map<WorkspaceComment, Preview>();
  const { WorkspaceComment } = await tab.traps.getBlockly();
  // A `Preview` writes its labels as soon as it is made, so the translations have to be there
  // first.
  await addonTranslationsReady;
  await addToComments(tab, (comment, view) => {
    const preview = new Preview(view, msg);
    previews.set(comment, preview);
    return () => {
      preview.remove();
      previews.delete(comment);
    };
  });
  // Others may change a text while it is previewed.
  tab.wrap(WorkspaceComment.prototype, "setText", function (next, text) {
    // Goes first, because `show` reads the text from the textarea.
    next(text);
    previews.get(this)?.show();
  });
  tab.whileEnabled((signal) =>
    document.addEventListener(
      "keydown",
      (event) => {
        if (latinKey(event) !== "m" || event.shiftKey || !(event.ctrlKey || event.metaKey)) return;
        // Previewed comments switch wherever the focus is, as their textarea is hidden. With one
        // comment previewed and another being edited, a single press swaps both. The list is
        // complete before the first switch, because `switchMode` can move the focus.
        const switched = [...previews.values()].filter(({ hasFocus, mode }) => hasFocus || mode === "preview");
        for (const preview of switched) preview.switchMode();
        // If nothing switched, the keys keep their usual meaning in the browser.
        if (switched.length > 0) event.preventDefault();
      },
      { signal },
    ),
  );
}

export const resources: AddonResources = { "userscript.js": userscript, "userstyle.css": style };
