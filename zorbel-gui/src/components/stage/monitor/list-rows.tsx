import {
  type FocusEvent,
  type KeyboardEvent,
  type SyntheticEvent,
  type UIEvent,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { FormattedMessage } from "react-intl";
import { commandOfKey, type ListCommand, type ListEdit } from "#runtime/stage/monitors/list-edit.ts";
import { type ListItem, showItem } from "#runtime/stage/monitors/values.ts";
import { classNames } from "#widgets/class-names.ts";
import styles from "./monitor.module.css";
import type { CategoryColor } from "./readouts.tsx";
import { NO_DRAG_CLASS } from "./use-monitor-drag.ts";

const ROW_HEIGHT = 24;
/** Rows drawn above and below those in view, so that scrolling shows no gaps. */
const SPARE_ROWS = 3;

const topRowOf = ({ scrollTop }: Element): number => Math.floor(scrollTop / ROW_HEIGHT);

interface Props {
  categoryColor: CategoryColor;
  edit: ListEdit | null;
  height: number;
  items: readonly ListItem[];
  /** How far the edited item has moved since the list is on show: its row and field move with it. */
  shift: number;
  /** Absent where the list can't be changed. */
  onActivate?: (index: number) => void;
  onCommand: (command: ListCommand) => void;
  onInput: (text: string) => void;
}

/** The rows of a list monitor; only those in view are in the page. */
export function ListMonitorScroller(props: Props) {
  const { categoryColor, edit, height, items, shift, onActivate, onCommand, onInput } = props;
  const scroller = useRef<HTMLDivElement>(null);
  const [topRow, setTopRow] = useState(0);

  const active = edit?.index;
  useLayoutEffect(() => {
    const element = scroller.current!;
    if (active === undefined) return;
    const top = active * ROW_HEIGHT;
    if (top < element.scrollTop) element.scrollTop = top;
    else if (top + ROW_HEIGHT > element.scrollTop + height) element.scrollTop = top + ROW_HEIGHT - height;
    // The browser tells of it later, and by then the next keys would have gone past the field.
    setTopRow(topRowOf(element));
  }, [active, height]);

  const rowsInView = Math.ceil(height / ROW_HEIGHT);
  const handleScroll = (event: UIEvent<HTMLElement>) => {
    const row = topRowOf(event.currentTarget);
    setTopRow(row);
    // The field goes with its row, and no blur tells of it.
    const isDrawn = active === undefined || (active >= row - SPARE_ROWS && active < row + rowsInView + SPARE_ROWS);
    if (!isDrawn) onCommand("leave");
  };

  // As wide as the largest number, so that all values begin in one line.
  const indexWidth = `${Math.max(2, String(items.length).length)}ch`;
  const first = Math.max(0, Math.min(topRow, items.length) - SPARE_ROWS);
  const shown = items.slice(first, topRow + rowsInView + SPARE_ROWS);
  return (
    <div className={styles.listScroller} ref={scroller} style={{ height }} onScroll={handleScroll}>
      {items.length === 0 && (
        <div className={styles.listEmpty}>
          <FormattedMessage
            defaultMessage="(empty)"
            description="A list without items"
            id="gui.monitor.listMonitor.empty"
          />
        </div>
      )}
      <div className={styles.listRows} style={{ height: items.length * ROW_HEIGHT }}>
        {shown.map((item, i) => {
          const index = first + i;
          const isActive = index === active;
          return (
            <div className={styles.listRow} key={index - shift} style={{ top: index * ROW_HEIGHT }}>
              <div className={styles.listIndex} style={{ width: indexWidth }}>
                {index + 1}
              </div>
              <div
                className={classNames(styles.listValue, isActive && styles.listValueActive)}
                style={{ background: categoryColor.background, color: categoryColor.text }}
                onClick={isActive ? undefined : () => onActivate?.(index)}
              >
                {isActive ? (
                  <ItemField color={categoryColor.text} edit={edit!} onCommand={onCommand} onInput={onInput} />
                ) : (
                  <div className={styles.valueInner} dir="auto">
                    {showItem(item)}
                  </div>
                )}
              </div>
            </div>
          );
        })}
      </div>
    </div>
  );
}

interface FieldProps extends Pick<Props, "onCommand" | "onInput"> {
  color: string;
  edit: ListEdit;
}

function ItemField({ color, edit, onCommand, onInput }: FieldProps) {
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => field.current?.focus({ preventScroll: true }), []);

  const handleKeyPress = (event: KeyboardEvent) => {
    const command = commandOfKey(event.nativeEvent);
    if (!command) return;
    event.preventDefault();
    onCommand(command);
  };
  /** The field keeps the focus, and no drag begins. */
  const swallow = (event: SyntheticEvent) => {
    event.preventDefault();
    event.stopPropagation();
  };

  return (
    <>
      <input
        autoComplete="off"
        className={classNames(styles.listInput, NO_DRAG_CLASS)}
        ref={field}
        spellCheck={false}
        style={{ color }}
        type="text"
        value={String(edit.value)}
        onBlur={() => onCommand("leave")}
        onChange={(event) => onInput(event.target.value)}
        onFocus={(event: FocusEvent<HTMLInputElement>) => event.target.select()}
        onKeyDown={handleKeyPress}
      />
      <div
        className={styles.removeButton}
        onMouseDown={swallow}
        onPointerDown={(event) => {
          swallow(event);
          if (event.button === 0) onCommand("remove");
        }}
      >
        ✖︎
      </div>
    </>
  );
}
