import { type MouseEvent, memo, useEffect, useId, useRef, useState } from "react";
import { classNames } from "../class-names.ts";
import { hideTooltips, Tooltip } from "../floating/tooltip.tsx";
import type { TooltipPlace } from "../floating/tooltip-place.ts";
import styles from "./action-menu.module.css";

export interface ActionMenuEntry {
  id: string;
  title: string;
  icon: string;
  /** An entry of the column without an action looks like one that is to come. */
  onClick?: () => void;
  file?: { accept: string; multiple: boolean; onFiles(files: FileList | File[]): void };
}

interface Props {
  className?: string;
  /** Picture of the main button, where it is not that of its entry. */
  img?: string;
  /** What a click on the main button does. */
  main: ActionMenuEntry;
  moreButtons?: readonly ActionMenuEntry[];
  tooltipPlace?: TooltipPlace;
}

/** How long the menu stays open after the pointer has left it, in milliseconds. */
const CLOSE_DELAY = 300;

/** A round button that unfolds a column of others. */
export const ActionMenu = memo(function ActionMenu(props: Props) {
  const { className, main, img = main.icon, moreButtons = [], tooltipPlace = "left" } = props;
  const containerRef = useRef<HTMLDivElement>(null);
  const buttonRef = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);
  // Folded away at once after a click, instead of slowly.
  const [forceHide, setForceHide] = useState(false);
  const closeTimeoutId = useRef(0);
  const mainTooltipId = `tooltip-${useId()}`;

  const handleToggleOpenState = () => {
    window.clearTimeout(closeTimeoutId.current);
    setOpen(true);
    setForceHide(false);
  };
  const handleClosePopover = () => {
    window.clearTimeout(closeTimeoutId.current);
    closeTimeoutId.current = window.setTimeout(setOpen, CLOSE_DELAY, false);
  };
  useEffect(() => () => window.clearTimeout(closeTimeoutId.current), []);

  useEffect(() => {
    if (!forceHide) return;
    const timer = window.setTimeout(setForceHide, 0, false);
    return () => window.clearTimeout(timer);
  }, [forceHide]);

  // Native listeners: the first touch only opens the menu, which the framework's passive ones cannot bring about.
  useEffect(() => {
    const button = buttonRef.current!;
    const handleTouchStart = (event: TouchEvent) => {
      if (isOpen || moreButtons.length === 0) return;
      event.preventDefault();
      setOpen(true);
      setForceHide(false);
    };
    const handleTouchOutside = (event: TouchEvent) => {
      if (!isOpen || containerRef.current!.contains(event.target as Node)) return;
      setOpen(false);
      hideTooltips();
    };
    button.addEventListener("touchstart", handleTouchStart, { passive: false });
    document.addEventListener("touchstart", handleTouchOutside, { passive: true });
    return () => {
      button.removeEventListener("touchstart", handleTouchStart);
      document.removeEventListener("touchstart", handleTouchOutside);
    };
  }, [isOpen, moreButtons.length]);

  const clickDelayer = ({ id, file, onClick }: ActionMenuEntry, event: MouseEvent) => {
    hideTooltips();
    if (file) {
      containerRef.current!.querySelector<HTMLInputElement>(`input[data-entry="${CSS.escape(id)}"]`)?.click();
      return;
    }
    if (event.detail === 0) {
      // The keyboard goes on where it is. A dialog brings it back there, for which the button has to be on show.
      if (id === main.id) buttonRef.current!.focus();
      onClick?.();
      return;
    }
    onClick?.();
    buttonRef.current!.blur();
    window.clearTimeout(closeTimeoutId.current);
    setOpen(false);
    setForceHide(true);
  };

  return (
    <div
      className={classNames(
        className,
        styles.menuContainer,
        isOpen && styles.expanded,
        forceHide && styles.forceHidden,
      )}
      ref={containerRef}
      // What lies below would take the click as its own.
      onClick={(event) => event.stopPropagation()}
      onBlur={({ currentTarget, relatedTarget }) => {
        if (!currentTarget.contains(relatedTarget)) setOpen(false);
      }}
      onFocus={({ target }) => {
        if (target.matches(":focus-visible")) handleToggleOpenState();
      }}
      onMouseEnter={handleToggleOpenState}
      onMouseLeave={handleClosePopover}
    >
      <button
        aria-label={main.title}
        className={classNames(styles.mainButton, styles.button)}
        data-for={mainTooltipId}
        data-tip={main.title}
        ref={buttonRef}
        type="button"
        onClick={(event) => clickDelayer(main, event)}
      >
        <img alt="" className={styles.mainIcon} draggable={false} src={img} />
      </button>
      <Tooltip className={styles.tooltip} id={mainTooltipId} place={tooltipPlace}>
        {main.title}
      </Tooltip>
      {moreButtons.length > 0 && (
        <div className={styles.moreButtonsOuter}>
          <div className={styles.moreButtons}>
            {moreButtons.map((entry) => (
              <MoreButton
                entry={entry}
                key={entry.id}
                tooltipId={`${mainTooltipId}-${entry.id}`}
                tooltipPlace={tooltipPlace}
                onRun={(event) => clickDelayer(entry, event)}
              />
            ))}
          </div>
        </div>
      )}
    </div>
  );
});

interface MoreButtonProps {
  entry: ActionMenuEntry;
  tooltipId: string;
  tooltipPlace: TooltipPlace;
  onRun: (event: MouseEvent) => void;
}

function MoreButton({ entry, tooltipId, tooltipPlace, onRun }: MoreButtonProps) {
  const { file, icon, id, title } = entry;
  const comingSoon = !file && !entry.onClick && styles.comingSoon;
  return (
    <div>
      <button
        aria-label={title}
        className={classNames(styles.moreButton, styles.button, comingSoon)}
        data-for={tooltipId}
        data-tip={title}
        type="button"
        onClick={onRun}
      >
        <img alt="" className={styles.moreIcon} draggable={false} src={icon} />
        {file && (
          <input
            accept={file.accept}
            className={styles.fileInput}
            data-entry={id}
            multiple={file.multiple}
            tabIndex={-1}
            type="file"
            onChange={({ target }) => {
              const files = [...(target.files ?? [])];
              // The same file may be chosen again.
              target.value = "";
              if (files.length > 0) file.onFiles(files);
            }}
            onClick={(event) => event.stopPropagation()}
          />
        )}
      </button>
      <Tooltip className={classNames(styles.tooltip, comingSoon)} id={tooltipId} place={tooltipPlace}>
        {title}
      </Tooltip>
    </div>
  );
}
