import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import type { Monitor, MonitorUpdate } from "#runtime/engine/monitors.ts";
import { BorderedContextMenuItem, ContextMenu, ContextMenuItem } from "#widgets/context-menu/index.ts";
import { chooseFiles } from "../../../lib/choose-files.ts";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { exportList, importList } from "./list-file.ts";
import { modesOf } from "./modes.ts";

const messages = defineMessages({
  default: {
    id: "gui.monitor.contextMenu.default",
    defaultMessage: "normal readout",
    description: "Menu of a monitor",
  },
  large: { id: "gui.monitor.contextMenu.large", defaultMessage: "large readout", description: "Menu of a monitor" },
  slider: { id: "gui.monitor.contextMenu.slider", defaultMessage: "slider", description: "Menu of a monitor" },
  sliderRange: {
    id: "gui.monitor.contextMenu.sliderRange",
    defaultMessage: "change slider range",
    description: "Menu of a monitor",
  },
  import: { id: "gui.monitor.contextMenu.import", defaultMessage: "import", description: "Menu of a list monitor" },
  export: { id: "gui.monitor.contextMenu.export", defaultMessage: "export", description: "Menu of a list monitor" },
  hide: { id: "gui.monitor.contextMenu.hide", defaultMessage: "hide", description: "Menu of a monitor" },
});

interface Props {
  draggable: boolean;
  id: string;
  monitor: Monitor;
  onChange: (update: MonitorUpdate) => void;
  onSliderPromptOpen: () => void;
  onOpening: (menu: HTMLElement, trigger: HTMLElement) => void;
}

interface Entry {
  message: keyof typeof messages;
  isShown: boolean;
  /** With a line above. */
  isBordered?: boolean;
  run: () => void;
}

export function MonitorMenu({ draggable, id, monitor, onChange, onSliderPromptOpen, onOpening }: Props) {
  const intl = useIntl();
  const store = useEditorStore();
  const vm = useEditorState((state) => state.zorbelGui.vm);
  const { mode, opcode } = monitor;
  const isList = mode === "list";
  const handleImport = async () => {
    const [file] = await chooseFiles(".csv, .tsv, .txt");
    if (file) void importList(store, monitor, file, intl);
  };
  const handleExport = () => exportList(vm, monitor);
  const entries: Entry[] = [
    { message: "default", isShown: draggable && !isList, run: () => onChange({ mode: "default" }) },
    { message: "large", isShown: draggable && !isList, run: () => onChange({ mode: "large" }) },
    {
      message: "slider",
      isShown: draggable && modesOf(opcode).includes("slider"),
      run: () => onChange({ mode: "slider" }),
    },
    { message: "sliderRange", isShown: draggable && mode === "slider", isBordered: true, run: onSliderPromptOpen },
    {
      message: "import",
      isShown: isList,
      run: handleImport,
    },
    { message: "export", isShown: isList, run: handleExport },
    { message: "hide", isShown: draggable, isBordered: true, run: () => onChange({ visible: false }) },
  ];
  return (
    <ContextMenu id={id} onOpening={onOpening}>
      {entries.map(({ message, isShown, isBordered, run }) => {
        const Item = isBordered ? BorderedContextMenuItem : ContextMenuItem;
        return (
          isShown && (
            <Item key={message} onSelect={run}>
              <FormattedMessage {...messages[message]} />
            </Item>
          )
        );
      })}
    </ContextMenu>
  );
}
