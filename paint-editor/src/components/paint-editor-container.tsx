import { Component } from "react";
import type { CanvasTheme } from "../canvas/theme.ts";
import { MIN_ZOOM, resetViewZoom, zoomAroundSelection } from "../canvas/view.ts";
import { paintHooks } from "../hooks.ts";
import { removeHighlight } from "../items/highlights.ts";
import { isPointText } from "../items/kinds.ts";
import { modesForFormat } from "../modes/index.ts";
import { ToolRunner } from "../modes/tool-runner.ts";
import paper from "../paper.ts";
import { type ColorInfo, EyeDropper } from "../session/eye-dropper.ts";
import { handleFormatChange } from "../session/format-change.ts";
import type { PaintHost } from "../session/host.ts";
import { mounted, PaintSession, SessionContext } from "../session/session.ts";
import { handleKeyPress } from "../session/shortcuts.ts";
import { setLayout, setTheme } from "../store/appearance.ts";
import { deactivateEyeDropper } from "../store/colors.ts";
import { setCustomFonts } from "../store/fonts.ts";
import type { PaintStore } from "../store/paint-store.ts";
import type { PaintState } from "../store/reducer.ts";
import { updateViewBounds } from "../store/view.ts";
import type { PointerTool } from "../tools/pointer-tool.ts";
import { PaintEditorComponent } from "./paint-editor-component.tsx";

interface Props {
  host: PaintHost;
  store: PaintStore;
  /** The theme that the user has chosen for the canvas. */
  chosenTheme: PaintState["theme"];
}
interface State {
  canvas: HTMLCanvasElement | null;
  colorInfo: ColorInfo | null;
}

const ZOOM_INCREMENT = 0.5;

/** Joins the drawing surface, the tools, the keys and the program around the editor. */
export class PaintEditorContainer extends Component<Props, State> {
  override state: State = { canvas: null, colorInfo: null };
  private readonly session: PaintSession;
  private readonly stop = new AbortController();
  private tools: ToolRunner | null = null;
  private eyeDropper: EyeDropper | null = null;
  private format: PaintState["format"] = null;
  private hoveredItemId: PaintState["hoveredItemId"] = null;

  constructor(props: Props) {
    super(props);
    const { host, store } = props;
    this.session = new PaintSession(store, () => this.props.host);
    store.dispatch(setLayout(host.rtl ? "rtl" : "ltr"));
    store.dispatch(setCustomFonts(host.customFonts ?? []));
  }

  override componentDidMount(): void {
    const { session } = this;
    mounted.session = session;
    const { signal } = this.stop;
    this.tools = new ToolRunner(session, () => modesForFormat(session.state.format));
    const unsubscribe = session.store.subscribe(this.followStore);
    signal.addEventListener("abort", unsubscribe);
    signal.addEventListener("abort", paintHooks.costumeLoading.on("paint-editor", this.tools.dropDrag));
    // The canvas, which is mounted first, may have opened a costume of the other kind already.
    this.followStore();
    document.addEventListener("keydown", this.handleKeyDown, { signal });
    for (const type of ["mousedown", "touchstart"] as const) {
      // Before anything that the press does elsewhere, such as choosing another costume.
      document.addEventListener(type, this.handlePress, { signal, capture: true });
    }
    for (const type of ["mousedown", "mouseup"] as const) {
      document.addEventListener(type, this.keepDrag, { signal, capture: true });
    }
    for (const type of ["mouseout", "touchend"] as const) {
      document.addEventListener(type, this.handleLeave, { signal });
    }
    document.addEventListener("focusin", this.endWriting, { signal });
    document.fonts.addEventListener("loadingdone", this.measureTexts, { signal });
    window.addEventListener("beforeunload", session.finishReports, { signal });
    window.addEventListener("blur", session.finishReports, { signal });
  }

  override componentDidUpdate({ host: previous }: Props): void {
    const { host, store } = this.props;
    if (host.rtl !== previous.rtl) store.dispatch(setLayout(host.rtl ? "rtl" : "ltr"));
    if (host.theme !== previous.theme) store.dispatch(setTheme("default"));
    if (host.customFonts !== previous.customFonts) store.dispatch(setCustomFonts(host.customFonts ?? []));
  }

  override componentWillUnmount(): void {
    // Nobody waits for the colour any more, and the next editor would begin with picking one.
    if (this.eyeDropper) this.session.dispatch(deactivateEyeDropper());
    this.stop.abort();
    // The tools may have an edit to finish.
    this.tools?.dispose();
    this.session.finishReports();
    this.props.host.onClose?.();
    this.session.isMounted = false;
    this.session.conversion = null;
    mounted.session = null;
  }

  /** All follow the dispatch itself: the next action may rely on them. */
  private readonly followStore = (): void => {
    const { format, color, hoveredItemId } = this.session.state;
    if (hoveredItemId !== this.hoveredItemId) {
      removeHighlight(this.hoveredItemId);
      this.hoveredItemId = hoveredItemId;
    }
    if (format !== this.format) {
      const previous = this.format;
      this.format = format;
      if (format) handleFormatChange(this.session, format, previous);
    }
    if (color.eyeDropper.active === !!this.eyeDropper) return;
    if (color.eyeDropper.active) {
      this.eyeDropper = new EyeDropper(this.session, (colorInfo) => this.setState({ colorInfo }));
    } else {
      this.eyeDropper?.stop();
      this.eyeDropper = null;
    }
  };

  private readonly handleKeyDown = (event: KeyboardEvent): void => {
    handleKeyPress(this.session, event);
    // Commands of the program around the editor, such as saving, count on the last edit.
    if (event.ctrlKey || event.metaKey) this.session.finishReports();
  };

  private readonly handlePress = (event: MouseEvent | TouchEvent): void => {
    const { canvas } = this.state;
    if (event.target === canvas) {
      const focused = document.activeElement as HTMLElement | null;
      if (focused === this.session.textArea) return;
      // Fields and lists elsewhere in the page would get the keys that are meant for the drawing.
      focused?.blur();
      // Otherwise Ctrl+C would go on meaning the text that is selected elsewhere.
      getSelection()?.empty();
      return;
    }
    // The press that opened a popover has done this, and what a list of fonts shows ends only when it closes. Its button
    // closes it by itself, and would open it again if it were closed already.
    if ((event.target as Element).closest?.('.Popover, [aria-haspopup="menu"][aria-expanded="true"]')) return;
    this.session.finishReports();
    this.endWriting(event);
  };

  /** A text is written as long as its field has the keys. Tab leads out of it like a press elsewhere. */
  private readonly endWriting = ({ target }: Event): void => {
    const { state, textArea, setTextEditTarget } = this.session;
    if (target !== textArea && state.textEditTarget !== null) setTextEditTarget();
  };

  /** Once it is lifted, a finger is nowhere. */
  private readonly handleLeave = ({ target }: Event): void => {
    const tool = paper.tool as Partial<PointerTool> | null;
    if (target === this.state.canvas && !tool?.active) tool?.handleMouseLeave?.();
  };

  /** The vector library does not tell buttons apart: any other one would end the drag, and leave it half done. */
  private readonly keepDrag = (event: MouseEvent): void => {
    const isMainHeld = (event.buttons & 1) !== 0;
    if (event.button !== 0 && isMainHeld && (paper.tool as PointerTool | null)?.active) event.stopPropagation();
  };

  private readonly setCanvas = (canvas: HTMLCanvasElement | null): void => {
    if (canvas) this.setState({ canvas });
  };

  private readonly setTextArea = (textArea: HTMLTextAreaElement | null): void => {
    this.session.textArea = textArea;
  };

  private get theme(): CanvasTheme {
    const { chosenTheme, host } = this.props;
    return chosenTheme === "default" ? (host.theme ?? "light") : chosenTheme;
  }

  private readonly handleChangeTheme = (): void => {
    const next = this.theme === "dark" ? "light" : "dark";
    this.session.dispatch(setTheme(next === (this.props.host.theme ?? "light") ? "default" : next));
  };

  private zoom(change: () => void): void {
    change();
    this.session.dispatch(updateViewBounds(paper.view.matrix));
    // The bounds of the selection are drawn anew at the new zoom.
    this.session.setSelectedItems();
  }

  /** Fonts and their rarer letters come once a text needs them. Until then it was drawn and measured with others. */
  private readonly measureTexts = (): void => {
    const texts = this.state.canvas ? paper.project.getItems({ match: isPointText }) : [];
    if (texts.length === 0) return;
    this.zoom(() => {
      for (const text of texts as paper.PointText[]) text.content = String(text.content);
    });
  };

  private readonly handleZoomIn = (): void => {
    // The wheel reaches the lowest zoom but for a tiny rest.
    const isLowest = paper.view.zoom - MIN_ZOOM < 0.001;
    this.zoom(() => zoomAroundSelection(isLowest ? ZOOM_INCREMENT - MIN_ZOOM : ZOOM_INCREMENT));
  };
  private readonly handleZoomOut = (): void => this.zoom(() => zoomAroundSelection(-ZOOM_INCREMENT));
  private readonly handleZoomReset = (): void => this.zoom(resetViewZoom);

  override render() {
    return (
      <SessionContext value={this.session}>
        <PaintEditorComponent
          canvas={this.state.canvas}
          colorInfo={this.state.colorInfo}
          host={this.props.host}
          onChangeTheme={this.handleChangeTheme}
          onZoomIn={this.handleZoomIn}
          onZoomOut={this.handleZoomOut}
          onZoomReset={this.handleZoomReset}
          setCanvas={this.setCanvas}
          setTextArea={this.setTextArea}
          theme={this.theme}
        />
      </SessionContext>
    );
  }
}
