import { type MouseEvent, PureComponent, type TouchEvent, useMemo } from "react";
import { shallowEqual } from "react-redux";
import type { VirtualMachine } from "#runtime/vm.ts";
import { isFirstClick } from "#widgets/buttons/first-click.ts";
import type { Point } from "#widgets/geometry.ts";
import {
  SpriteSelectorItem,
  type TileViewProps,
} from "../../components/sprites/sprite-selector-item/sprite-selector-item.tsx";
import { getCostumeUrl, type PictureAsset, usePictureFonts } from "../../lib/costume-url.ts";
import type { DragType } from "../../lib/drag/drag-constants.ts";
import { DragRecognizer } from "../../lib/drag/drag-recognizer.ts";
import { type AssetKind, assetDragTypes, type TileInfo } from "../../lib/editor-hooks/assets.ts";
import { menuHooks } from "../../lib/editor-hooks/menus.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { type AssetDragState, setAssetDrag } from "../../reducers/asset-drag.ts";
import { setHoveredSprite } from "../../reducers/hovered-target.ts";
import { canWait, stopWaiting, whenNearView } from "./near-view.ts";

type Id = string | number;

/** What a list says about a tile. */
export interface TileProps<TileId extends Id = Id>
  extends Pick<
    TileViewProps,
    "className" | "details" | "disableContextMenu" | "hasMenu" | "isTabStop" | "name" | "number" | "onContextMenu"
  > {
  /** Its picture, where no `costumeURL` is given. */
  asset?: PictureAsset | null;
  costumeURL?: string;
  dragPayload?: unknown;
  dragType: DragType;
  id: TileId;
  /** Position in the project, or in a list that belongs to none; null for a row that stands for nothing. */
  index: number | null;
  /** Tells the position among the rows of its list, where that is another one. A change of it draws nothing anew. */
  findPlace?: () => number;
  selected?: boolean;
  /** The list that holds it is a row, which add-ons may break into several that scroll up and down. */
  isInRow?: boolean;
  onClick: (id: TileId, event: MouseEvent) => void;
  onDeleteButtonClick?: (id: TileId) => void;
  onDuplicateButtonClick?: (id: TileId) => void;
  onExportButtonClick?: (id: TileId) => void;
  onRenameButtonClick?: (id: TileId) => void;
}

interface Connection {
  /** This tile is; the others need not be drawn anew for it. */
  dragging: boolean;
  /** Those of the project, which the picture may need. */
  fonts: unknown;
  receivedBlocks: boolean;
  vm: VirtualMachine;
  dispatchSetHoveredSprite: (id: string | null) => void;
  onDrag: (drag: Partial<AssetDragState>) => void;
}

const tiles = new WeakMap<Element, SpriteSelectorItemContainer>();

/** Tiles that show their picture from the start: about as many as there is room for. */
const SHOWN_AT_ONCE = 12;

/** A tile that can be clicked, dragged and acted on. Scripts of the page reach it and wrap its methods. */
export class SpriteSelectorItemContainer extends PureComponent<TileProps & Connection> {
  /** The tile's element. */
  ref: HTMLElement | null = null;
  /** From a drag's first move until after the click that ends it. */
  noClick = false;
  // Called through the instance, where wrapped methods stand.
  private readonly dragRecognizer = new DragRecognizer({
    onDrag: (point) => this.handleDrag(point),
    onDragEnd: (isTaken) => (isTaken ? this.dropNowhere() : this.handleDragEnd()),
    isRow: () => this.isInRow(),
  });
  private isNearView = !canWait || this.place < SHOWN_AT_ONCE;
  private shown: { asset?: PictureAsset | null; fonts?: unknown; url: string | null } = { url: null };

  constructor(props: TileProps & Connection) {
    super(props);
    for (const name of handlers) this[name] = this[name].bind(this) as never;
  }

  private get place(): number {
    return this.props.findPlace?.() ?? this.props.index ?? -1;
  }

  override componentWillUnmount(): void {
    // Somebody else may have deleted what is dragged.
    if (this.dragRecognizer.gestureInProgress()) this.dropNowhere();
    this.dragRecognizer.reset();
    if (this.ref) stopWaiting(this.ref);
  }

  private isInRow(): boolean {
    const list = this.ref!.parentElement!;
    return !!this.props.isInRow && list.scrollHeight <= list.clientHeight;
  }

  private getCostumeData(): string | null {
    const { asset, costumeURL, fonts } = this.props;
    if (costumeURL) return costumeURL;
    const { shown } = this;
    // Large pictures take time to encode, and the tile is drawn for other reasons too.
    if (asset !== shown.asset || fonts !== shown.fonts) {
      this.shown = { asset, fonts, url: asset ? getCostumeUrl(asset) : null };
    }
    return this.shown.url;
  }

  setRef(element: HTMLElement | null): void {
    this.ref = element;
    if (!element) return;
    tiles.set(element, this);
    if (!this.isNearView) whenNearView(element, () => this.showPicture());
  }

  private showPicture(): void {
    this.isNearView = true;
    this.forceUpdate();
  }

  handleClick(event: MouseEvent): void {
    event.preventDefault();
    if (!this.noClick) this.props.onClick(this.props.id, event);
  }

  handleDelete(event?: MouseEvent): void {
    event?.preventDefault();
    event?.stopPropagation();
    // A drag that comes back to the button is no click, and the next tile may have come to the place of the first one.
    if (event && (this.noClick || !isFirstClick(event))) return;
    this.props.onDeleteButtonClick?.(this.props.id);
  }

  handleDuplicate(): void {
    this.props.onDuplicateButtonClick?.(this.props.id);
  }

  handleExport(): void {
    this.props.onExportButtonClick?.(this.props.id);
  }

  handleRename(): void {
    this.props.onRenameButtonClick?.(this.props.id);
  }

  handleMouseDown(event: MouseEvent | TouchEvent): void {
    this.dragRecognizer.start(event.nativeEvent as globalThis.MouseEvent | globalThis.TouchEvent);
  }

  handleMouseEnter(): void {
    const { dispatchSetHoveredSprite, id } = this.props;
    if (typeof id === "string") dispatchSetHoveredSprite(id);
  }

  handleMouseLeave(): void {
    this.props.dispatchSetHoveredSprite(null);
  }

  handleDrag(currentOffset: Point): void {
    const { dragPayload: payload, dragType, index, onDrag } = this.props;
    const { place } = this;
    onDrag({ img: this.getCostumeData(), currentOffset, dragging: true, dragType, index, place, payload });
    this.noClick = true;
  }

  handleDragEnd(): void {
    if (this.noClick) {
      // Others in a room may have sorted the list while the pointer rested.
      this.props.onDrag({ index: this.props.index, place: this.place });
      const none = { img: null, currentOffset: null, dragType: null, index: null, place: null };
      this.props.onDrag({ ...none, dragging: false });
    }
    setTimeout(() => {
      this.noClick = false;
    });
  }

  private dropNowhere(): void {
    if (this.noClick) this.props.onDrag({ currentOffset: null });
    this.handleDragEnd();
  }

  handleMenuOpening(menu: HTMLElement, trigger: HTMLElement): void {
    const { dragType, id, index, name } = this.props;
    const type = dragType.toLowerCase();
    menuHooks.contextMenuOpening.send({ menu, trigger, type, id, name: String(name), index: index ?? this.place });
  }

  override render() {
    const { className, details, disableContextMenu, id, name, number, selected = false, onContextMenu } = this.props;
    const { onDeleteButtonClick, onDuplicateButtonClick, onExportButtonClick, onRenameButtonClick } = this.props;
    return (
      <SpriteSelectorItem
        className={className}
        componentRef={this.setRef}
        costumeURL={this.isNearView ? this.getCostumeData() : null}
        details={details}
        hasMenu={this.props.hasMenu}
        disableContextMenu={disableContextMenu}
        id={id}
        isTabStop={this.props.isTabStop}
        name={name}
        number={number}
        preventContextMenu={this.dragRecognizer.gestureInProgress()}
        selected={selected}
        onClick={this.handleClick}
        onContextMenu={onContextMenu}
        onDeleteButtonClick={onDeleteButtonClick && this.handleDelete}
        onDuplicateButtonClick={onDuplicateButtonClick && this.handleDuplicate}
        onExportButtonClick={onExportButtonClick && this.handleExport}
        onMenuOpening={this.handleMenuOpening}
        onMouseDown={this.handleMouseDown}
        onMouseEnter={this.handleMouseEnter}
        onMouseLeave={this.handleMouseLeave}
        onRenameButtonClick={onRenameButtonClick && this.handleRename}
      />
    );
  }
}

const handlers = [
  "setRef",
  "handleClick",
  "handleDelete",
  "handleDuplicate",
  "handleExport",
  "handleRename",
  "handleMouseDown",
  "handleMouseEnter",
  "handleMouseLeave",
  "handleDrag",
  "handleDragEnd",
  "handleMenuOpening",
] as const;

const kinds = Object.entries(assetDragTypes) as [AssetKind, DragType][];

/** What the tile stands for that holds an element. */
export function tileInfo(element: Element): TileInfo | null {
  const tile = tiles.get(element.closest("[data-za-context-menu-id]") ?? element);
  if (!tile) return null;
  const { dragType, id, index, name } = tile.props;
  const [kind] = kinds.find(([, type]) => type === dragType) ?? [];
  return kind && index !== null ? { kind, type: kind, id, name: String(name), index } : null;
}

/** The tile with its ties to the store. */
export function ConnectedSpriteSelectorItem<TileId extends Id>(props: TileProps<TileId>) {
  const { dispatch } = useEditorStore();
  // One look at the store for all: there can be hundreds of tiles, and each action asks every one.
  const shared = useEditorState(
    ({ zorbelGui: { assetDrag, hoveredTarget, vm } }) => ({
      dragging: assetDrag.dragging && assetDrag.payload === props.dragPayload,
      receivedBlocks: hoveredTarget.receivedBlocks && hoveredTarget.sprite === props.id,
      vm,
    }),
    shallowEqual,
  );
  const fonts = usePictureFonts();
  const dispatchers = useMemo(
    () => ({
      dispatchSetHoveredSprite: (id: string | null) => dispatch(setHoveredSprite(id)),
      onDrag: (drag: Partial<AssetDragState>) => dispatch(setAssetDrag(drag)),
    }),
    [dispatch],
  );
  return (
    <SpriteSelectorItemContainer {...(props as unknown as TileProps)} {...dispatchers} {...shared} fonts={fonts} />
  );
}
