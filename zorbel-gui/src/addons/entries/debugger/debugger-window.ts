/*
 * Builds the debugger's floating window: a movable box with a row of tabs, header buttons, a
 * notice about the compiler and the content of the selected tab. The box is created at once but
 * joins the page only when first opened, and closing merely hides it. The window and its tabs
 * share one rule: a tab has been told to show itself just while it is selected and the window is
 * open. open, close and selectTab keep this together, so show and hide come in pairs.
 */
import errorSign from "lucide-static/icons/circle-x.svg?raw";
import subThread from "lucide-static/icons/corner-down-right.svg?raw";
import play from "lucide-static/icons/play.svg?raw";
import warningSign from "lucide-static/icons/triangle-alert.svg?raw";
import cross from "lucide-static/icons/x.svg?raw";
import { element } from "#runtime/util/element.ts";
import { colouredIcon, filled, NEUTRAL } from "#widgets/icons/icon.ts";
import type { AddonPublicAPI } from "../../api.ts";
import { createHeaderButton, type DebuggerTab } from "./header.ts";
import { makeMovable } from "./make-movable.ts";

/** Distance from the edges of the page, where the window opens for the first time. */
const DISTANCE = 8;

/** Signs in rows, by the names that the styles know. */
const signs = {
  warn: colouredIcon(warningSign, "#c98a00"),
  error: colouredIcon(errorSign, "#e5484d"),
  "sub-thread": colouredIcon(subThread, NEUTRAL),
};

/**
 * Needs at least one tab, since the constructor selects the first. Tabs bring their own list item,
 * content and buttons, and the window puts them in place.
 */
export class DebuggerWindow {
  isOpen = false;
  private selected: DebuggerTab | null = null;
  private readonly tabList = element("ul", "za-debugger-tabs");
  private readonly headerButtons: HTMLElement;
  private readonly content = element("div", "za-debugger-tab-content");
  private readonly box: HTMLElement;
  private readonly resume: HTMLElement;
  private readonly closeButton: HTMLElement;
  private readonly moveTo: (left: number, top: number) => void;

  constructor(
    private readonly api: AddonPublicAPI,
    tabs: readonly DebuggerTab[],
  ) {
    const { addon, msg } = api;
    const { tab } = addon;
    this.headerButtons = element(
      "div",
      tab.zorbelClass("card_header-buttons-right", { others: "za-debugger-header-buttons" }),
    );
    const header = element("div", tab.zorbelClass("card_header-buttons"), this.tabList, this.headerButtons);
    this.box = element(
      "div",
      tab.zorbelClass("card_card", { others: "za-debugger-interface" }),
      header,
      this.compilerNotice(),
      this.content,
    );
    // The styles get each sign as a custom property, for example --za-debugger-warn, holding a
    // url() of the icon.
    for (const [name, address] of Object.entries(signs)) {
      this.box.style.setProperty(`--za-debugger-${name}`, `url("${address}")`);
    }
    this.tabList.role = "tablist";
    this.box.dir = tab.direction;
    this.moveTo = makeMovable(this.box, header);

    this.resume = createHeaderButton(tab, {
      className: "za-debugger-unpause",
      icon: filled(play),
      text: msg("unpause"),
    });
    const { pauseControl } = tab.traps.vm.runtime;
    this.resume.addEventListener("click", () => pauseControl.setPaused(false));
    // The resume button follows the state of the runtime, not its own clicks, so it is right also
    // when something else pauses or resumes. The call below sets the state from which the events
    // go on.
    const showPause = () => {
      this.resume.hidden = !pauseControl.isPaused();
    };
    pauseControl.on("change", showPause);
    showPause();
    this.closeButton = createHeaderButton(tab, { icon: cross, text: msg("close") });
    this.closeButton.addEventListener("click", () => this.close());

    for (const each of tabs) {
      each.tab.addEventListener("click", () => this.selectTab(each));
      this.tabList.append(each.tab);
    }
    // Must come last: selectTab puts the resume and close buttons into the header and marks items
    // that have to be in the list by then. The window is still closed, so the tab isn't shown yet;
    // `open` does that.
    this.selectTab(tabs[0]!);
  }

  /**
   * Visible just while the compiler is enabled, and a click on it opens the settings. The
   * constructor calls this while it builds the box, so it may use `api` but none of the fields
   * that are set later.
   */
  private compilerNotice(): HTMLElement {
    const { redux, traps } = this.api.addon.tab;
    const { runtime } = traps.vm;
    const notice = element(
      "a",
      "za-debugger-log za-debugger-compiler-warning",
      element("bdi", "", this.api.msg("compiler-notice")),
    );
    Object.assign(notice, { role: "button", tabIndex: 0 });
    notice.addEventListener("click", () => {
      redux.dispatch({ type: "zorbel-gui/modals/OPEN_MODAL", modal: "settingsModal" });
    });
    const update = () => {
      notice.hidden = !runtime.compilerOptions.enabled;
    };
    runtime.on("COMPILER_OPTIONS_CHANGED", update);
    update();
    return notice;
  }

  open(): void {
    if (this.isOpen) return;
    this.isOpen = true;
    const isNew = !this.box.isConnected;
    // Has to happen before the measuring below, because an element outside the document has an
    // offset size of 0.
    if (isNew) document.body.append(this.box);
    this.box.classList.add("za-debugger-open");
    this.box.classList.toggle("za-debugger-over-all", this.api.addon.tab.editorMode === "fullscreen");
    if (isNew) {
      // Over the palette, so that blocks and stage stay in view.
      const { clientHeight, clientWidth } = document.documentElement;
      // In a page 1000 wide, a box of 400 starts at 1000 - 400 - 8 = 592 from right to left, and
      // at 8 otherwise. Later openings leave the box where the user put it.
      const left = this.box.dir === "rtl" ? clientWidth - this.box.offsetWidth - DISTANCE : DISTANCE;
      this.moveTo(left, clientHeight - this.box.offsetHeight - DISTANCE);
    }
    this.selected?.show();
  }

  close(): void {
    // Without this check a closed window would hide its tab a second time.
    if (!this.isOpen) return;
    this.isOpen = false;
    this.box.classList.remove("za-debugger-open");
    this.selected?.hide();
  }

  /** Only the editor has room for it, unless a breakpoint opens it meanwhile. */
  followMode(): void {
    // The class goes in either case: it is set on opening in full screen and would be wrong after
    // a change of mode.
    if (this.api.addon.tab.editorMode !== "editor") this.close();
    this.box.classList.remove("za-debugger-over-all");
  }

  selectTab(tab: DebuggerTab): void {
    const { isOpen, selected } = this;
    if (tab === selected) return;
    // Uses the tab that was selected before; the field is overwritten on the next line.
    if (isOpen) selected?.hide();
    this.selected = tab;
    for (const each of this.tabList.children) {
      each.classList.toggle("za-debugger-tab-selected", each === tab.tab);
      each.ariaSelected = String(each === tab.tab);
    }
    this.content.replaceChildren(tab.content);
    // Replacing all the buttons removes those of the former tab. Resume stays first and close
    // last, with the tab's own between them.
    this.headerButtons.replaceChildren(this.resume, ...tab.buttons, this.closeButton);
    // Comes after the content is in the page, so that a tab can measure itself when it is shown.
    if (isOpen) tab.show();
  }
}
