import { Component } from "react";
import { defineMessages, type IntlShape, useIntl } from "react-intl";
import type { Costume, Sound } from "#runtime/model/records.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { askBeforeLeaving } from "#widgets/ask-before-leaving.ts";
import { hideContextMenus } from "#widgets/context-menu/index.ts";
import { Backpack } from "../components/assets/backpack/backpack.tsx";
import { BACKPACK } from "../lib/active-root.ts";
import {
  serializeCostumeForBackpack,
  serializeSoundForBackpack,
  serializeSpriteForBackpack,
} from "../lib/backpack/asset-items.ts";
import type { BackpackItem, ListedBackpackItem } from "../lib/backpack/item.ts";
import { serializeScriptForBackpack } from "../lib/backpack/script-item.ts";
import {
  type BackpackPlace,
  deleteBackpackItem,
  LOCAL_HOST,
  listBackpackItems,
  saveBackpackItem,
  updateBackpackObject,
} from "../lib/backpack/store.ts";
import { assetHooks } from "../lib/editor-hooks/assets.ts";
import { codeHooks } from "../lib/editor-hooks/code.ts";
import { guiStorage } from "../lib/storage/gui-storage.ts";
import { useEditorState, useEditorStore } from "../lib/store-hooks.ts";
import { noteOtherChange } from "../lib/undo/last-change.ts";
import { renewInSnapshots } from "./editor-windows/editor-snapshot.ts";

const messages = defineMessages({
  rename: {
    id: "pq.backpack.rename",
    defaultMessage: "New name:",
    description: "Asks for another name of a backpack item",
  },
});

interface Props {
  host: string | null;
  intl: IntlShape;
  token: string | null;
  username: string | null;
  vm: VirtualMachine;
  /** The user has put something in or taken something out. */
  onChange(): void;
}

interface State {
  contents: ListedBackpackItem[];
  error: string | false;
  expanded: boolean;
  itemsPerPage: number;
  loading: boolean;
  moreToLoad: boolean;
}

/** What is dropped. */
interface Dropped {
  dragType?: string | null;
  payload?: unknown;
}

/** Turns what is dragged into an item, by the kind of drag. */
const serializers: Record<string, ((payload: any, vm: VirtualMachine) => Promise<BackpackItem>) | undefined> = {
  COSTUME: (costume: Costume, vm) => serializeCostumeForBackpack(costume, vm),
  SOUND: (sound: Sound, vm) => serializeSoundForBackpack(sound, vm),
  SPRITE: (targetId: string, vm) => serializeSpriteForBackpack(targetId, vm),
  CODE: (script: Parameters<typeof serializeScriptForBackpack>[0]) =>
    serializeScriptForBackpack(script) as Promise<BackpackItem>,
};

/** Time to read why something could not be stored, renamed or deleted. */
const ERROR_MILLIS = 8000;

/** The strip's contents and what is done with them. Scripts of the page find it and put another `handleDrop` in place. */
export class BackpackContainer extends Component<Props, State> {
  override state: State = {
    contents: [],
    error: false,
    expanded: false,
    itemsPerPage: 20,
    loading: false,
    moreToLoad: false,
  };
  /** Operations under way. */
  private running = 0;
  /** Grows with every opening, closing and refresh: what an earlier listing brings is then no longer wanted. */
  private listing = 0;
  private lastSave: Promise<unknown> = Promise.resolve();
  private errorTimer = 0;
  private removeHook = () => {};

  constructor(props: Props) {
    super(props);
    this.handleDrop = this.handleDrop.bind(this);
    if (props.host && props.host !== LOCAL_HOST) guiStorage.addBackpackSource(props.host);
  }

  override componentDidMount(): void {
    window.addEventListener("backpack-refresh", this.handleBackpackRefresh);
    this.removeHook = assetHooks.provide({ saveToBackpack: (item) => this.save(item) });
  }

  override componentWillUnmount(): void {
    window.removeEventListener("backpack-refresh", this.handleBackpackRefresh);
    window.clearTimeout(this.errorTimer);
    this.removeHook();
    hideContextMenus();
  }

  override componentDidUpdate(_: Props, { expanded }: State): void {
    renewInSnapshots(BACKPACK);
    // The scripts above it have another height.
    if (expanded !== this.state.expanded) codeHooks.lookChanged.send();
  }

  private get place(): BackpackPlace {
    const { host, token, username } = this.props;
    return { host: host!, token, username };
  }

  /** Runs an operation while "Loading..." shows; its failure is shown, and raised again for the console. */
  private async run<Result>(operation: () => Promise<Result>): Promise<Result> {
    this.running++;
    window.clearTimeout(this.errorTimer);
    this.setState({ loading: true, error: false });
    try {
      return await operation();
    } catch (error) {
      this.setState({ error: String(error) });
      // It stands in the place of the items, which are still there.
      if (this.state.contents.length > 0) {
        this.errorTimer = window.setTimeout(() => this.setState({ error: false }), ERROR_MILLIS);
      }
      throw error;
    } finally {
      this.running--;
      this.setState({ loading: this.running > 0 });
    }
  }

  readonly handleToggle = (): void => {
    this.listing++;
    const expanded = !this.state.expanded;
    this.setState({ expanded, contents: [], moreToLoad: false }, () => {
      window.dispatchEvent(new Event("resize"));
      if (expanded) void this.getContents();
    });
  };

  readonly getContents = async (): Promise<void> => {
    const { host, token, username } = this.props;
    if (host !== LOCAL_HOST && !(token && username)) return;
    const { listing } = this;
    const { contents, itemsPerPage: limit } = this.state;
    // Until the answer: after a failure they are still there, behind what is put in next.
    this.setState({ moreToLoad: true });
    const items = await this.run(() => listBackpackItems({ ...this.place, offset: contents.length, limit }));
    if (listing !== this.listing) return;
    this.setState(({ contents: shown }) => {
      // An item that was stored meanwhile has moved the others on by one.
      const known = new Set(shown.map(({ id }) => id));
      return { contents: [...shown, ...items.filter(({ id }) => !known.has(id))], moreToLoad: items.length === limit };
    });
  };

  readonly handleMore = (): void => void this.getContents();

  readonly handleBackpackRefresh = (): void => {
    if (!this.state.expanded) return;
    this.listing++;
    this.setState({ contents: [] }, () => void this.getContents());
  };

  handleDrop({ dragType, payload }: Dropped): void {
    if (!dragType || !serializers[dragType]) return;
    assetHooks.backpackDrop.run({ dragType, payload }, () => void this.save({ dragType, payload }));
  }

  /** One after the other, so that they stand in the order in which they came. */
  private save({ dragType, payload }: Dropped): Promise<void> {
    const { listing } = this;
    this.props.onChange();
    const stopAsking = askBeforeLeaving();
    const saved = this.lastSave.then(() =>
      this.run(async () => {
        const serialize = serializers[dragType ?? ""];
        if (!serialize) throw new Error(`The backpack takes no ${dragType}.`);
        const item = await saveBackpackItem({ ...this.place, ...(await serialize(payload, this.props.vm)) });
        this.setState(({ contents, expanded }) => {
          const isListed = listing !== this.listing && contents.some(({ id }) => id === item.id);
          return { contents: expanded && !isListed ? [item, ...contents] : contents };
        });
      }),
    );
    this.lastSave = saved.catch(() => {}).finally(stopAsking);
    return saved;
  }

  readonly handleDelete = async (id: string): Promise<void> => {
    this.props.onChange();
    await this.run(() => deleteBackpackItem({ ...this.place, id }));
    this.setState(
      ({ contents }) => ({ contents: contents.filter((item) => item.id !== id) }),
      () => {
        // It is not empty while there are older items.
        if (this.state.contents.length === 0 && this.state.moreToLoad) void this.getContents();
      },
    );
  };

  readonly handleRename = async (id: string): Promise<void> => {
    const item = this.findItemById(id);
    if (!item) return;
    const name = await prompt(this.props.intl.formatMessage(messages.rename), item.name);
    if (!name) return;
    const renamed = await this.run(() => updateBackpackObject({ ...this.place, id, name }));
    this.setState(({ contents }) => ({ contents: contents.map((other) => (other.id === id ? renamed : other)) }));
  };

  findItemById(id: string): ListedBackpackItem | undefined {
    return this.state.contents.find((item) => item.id === id);
  }

  override render() {
    const { contents, error, expanded, loading, moreToLoad } = this.state;
    return (
      <Backpack
        contents={contents}
        error={error}
        expanded={expanded}
        loading={loading}
        showMore={moreToLoad}
        vm={this.props.vm}
        onDelete={this.handleDelete}
        // Read at each drop.
        onDrop={(drop) => this.handleDrop(drop)}
        onMore={this.handleMore}
        onRename={this.handleRename}
        onToggle={this.props.host ? this.handleToggle : undefined}
      />
    );
  }
}

/** The raw value of a parameter of the page address. */
const fromAddress = (name: string) => new RegExp(`[?&]${name}=([^&]*)`).exec(location.search)?.[1] ?? null;

/** The strip under the tabs that keeps things across projects. */
export function ConnectedBackpack({ host }: { host: string | null }) {
  const intl = useIntl();
  const store = useEditorStore();
  const vm = useEditorState((state) => state.zorbelGui.vm);
  return (
    <BackpackContainer
      host={host}
      intl={intl}
      token={fromAddress("token")}
      username={fromAddress("username")}
      vm={vm}
      onChange={() => noteOtherChange(store)}
    />
  );
}
