/*
 * Renders the buttons that convert the costume between vector and bitmap, zoom the view and change
 * the canvas theme. `CanvasControls` reads the format from the store to choose which conversion to
 * offer, and dispatches that one through the session itself. Zoom and theme clicks go straight to
 * the callbacks of the parent. `ConvertButton` also measures its label after layout, and marks the
 * element around it when the text does not fit.
 */
import circle from "lucide-static/icons/contrast.svg?raw";
import equal from "lucide-static/icons/equal.svg?raw";
import image from "lucide-static/icons/image.svg?raw";
import zoomIn from "lucide-static/icons/zoom-in.svg?raw";
import zoomOut from "lucide-static/icons/zoom-out.svg?raw";
import { useLayoutEffect, useRef } from "react";
import { defineMessages, useIntl } from "react-intl";
import { isFirstClick } from "#widgets/buttons/first-click.ts";
import { greyIcon, whiteIcon } from "#widgets/icons/index.ts";
import { useSession } from "../session/session.ts";
import { isBitmap, isVector } from "../store/enums.ts";
import { changeFormat } from "../store/format.ts";
import { usePaint } from "../store/use-paint.ts";
import styles from "./paint-editor.module.css";
import { ButtonGroup } from "./widgets/button-group.tsx";
import { InputGroup } from "./widgets/input-group.tsx";
import { PaintButton } from "./widgets/paint-button.tsx";

const messages = defineMessages({
  zoomOut: { id: "paint.paintEditor.zoomOut", defaultMessage: "Zoom Out", description: "Button" },
  zoomReset: { id: "paint.paintEditor.zoomReset", defaultMessage: "Zoom Reset", description: "Button" },
  zoomIn: { id: "paint.paintEditor.zoomIn", defaultMessage: "Zoom In", description: "Button" },
  theme: {
    id: "paint.paintEditor.theme",
    defaultMessage: "Change theme",
    description: "Button that makes the canvas light or dark",
  },
  bitmap: {
    id: "paint.paintEditor.bitmap",
    defaultMessage: "Convert to Bitmap",
    description: "Label of the button that turns the drawing into a bitmap",
  },
  vector: {
    id: "paint.paintEditor.vector",
    defaultMessage: "Convert to Vector",
    description: "Label of the button that turns the bitmap into a vector drawing",
  },
});

const icons = {
  convert: whiteIcon(image),
  zoomOut: greyIcon(zoomOut),
  zoomReset: greyIcon(equal),
  zoomIn: greyIcon(zoomIn),
  theme: greyIcon(circle),
};

/**
 * `alt` serves as the tooltip and as the text of the image. The button is given no other text, so
 * this is what tells assistive software what it does.
 */
function IconButton({ alt, icon, onClick }: { alt: string; icon: string; onClick(): void }) {
  return (
    <PaintButton className={styles.buttonGroupButton} onClick={onClick} title={alt}>
      <img alt={alt} className={styles.buttonGroupButtonIcon} draggable={false} src={icon} />
    </PaintButton>
  );
}

function ConvertButton({ label, onClick }: { label: string; onClick(): void }) {
  const text = useRef<HTMLSpanElement>(null);
  // Buttons of add-ons can leave too little room. Then the icon goes, before any letters do.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another label needs other room
  useLayoutEffect(() => {
    // The mark goes on the element around the label, which holds the icon too. React sets refs
    // before it runs layout effects, so `text.current` is there.
    const { dataset } = text.current!.parentElement!;
    const fit = () => {
      // The old mark has to go before anything is measured, or a button that was tight once would
      // stay so after it has grown. Reading the heights then forces a layout without the mark.
      delete dataset.tight;
      // With a visible height of 40 the limit is 56: a third line brings the content to 60 and
      // sets the mark, while letters that reach to 44 do not.
      const { clientHeight, scrollHeight } = text.current!;
      // Of two lines a third is half as much again. Less than that is what the letters of some fonts reach beyond theirs.
      if (scrollHeight > 1.4 * clientHeight) dataset.tight = "true";
    };
    // An observer also reports once when it starts to observe, so the first fit needs no call of
    // its own.
    const sizes = new ResizeObserver(fit);
    sizes.observe(text.current!.parentElement!);
    return () => sizes.disconnect();
  }, [label]);
  // The icon has an empty `alt` because the label beside it already says the same.
  return (
    <PaintButton className={styles.bitmapButton} onClick={(event) => isFirstClick(event) && onClick()} title={label}>
      <img alt="" className={styles.bitmapButtonIcon} draggable={false} src={icons.convert} />
      <span className={styles.buttonText} ref={text}>
        {label}
      </span>
    </PaintButton>
  );
}

interface Props {
  onChangeTheme(): void;
  onZoomIn(): void;
  onZoomOut(): void;
  onZoomReset(): void;
}

/** Below the canvas: the kind of the costume, the zoom and the canvas's theme. */
export function CanvasControls({ onChangeTheme, onZoomIn, onZoomOut, onZoomReset }: Props) {
  const session = useSession();
  const format = usePaint((paint) => paint.format);
  // The kind to convert to, not the present one. A format that is neither vector nor bitmap gives
  // "VECTOR" here, but then the button is not rendered.
  const other = isVector(format) ? "BITMAP" : "VECTOR";
  const { formatMessage } = useIntl();
  const convert = formatMessage(other === "BITMAP" ? messages.bitmap : messages.vector);
  return (
    <div className={styles.canvasControls}>
      {(isVector(format) || isBitmap(format)) && (
        <ConvertButton label={convert} onClick={() => session.dispatch(changeFormat(other))} />
      )}
      {/* An add-on puts its own buttons beside the zoom, and counts on this element. */}
      <div className="za-paintEditorZoomControls-wrapper">
        <InputGroup className={styles.zoomControls}>
          <ButtonGroup>
            <IconButton alt={formatMessage(messages.zoomOut)} icon={icons.zoomOut} onClick={onZoomOut} />
            <IconButton alt={formatMessage(messages.zoomReset)} icon={icons.zoomReset} onClick={onZoomReset} />
            <IconButton alt={formatMessage(messages.zoomIn)} icon={icons.zoomIn} onClick={onZoomIn} />
          </ButtonGroup>
          <ButtonGroup>
            <IconButton alt={formatMessage(messages.theme)} icon={icons.theme} onClick={onChangeTheme} />
          </ButtonGroup>
        </InputGroup>
      </div>
    </div>
  );
}
