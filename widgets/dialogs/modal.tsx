import { useEffect, useLayoutEffect, useRef } from "react";
import { useAppearance } from "../appearance.ts";
import { ModalView, type ModalViewProps } from "./modal-view.tsx";
import { openFrame } from "./open-frames.ts";

interface Props extends Omit<ModalViewProps, "isRtl"> {
  id: string;
}

/** The frame of every dialog. Its owner renders it while the dialog is open. */
export function Modal({ id, onRequestClose, ...view }: Props) {
  const { isRtl } = useAppearance();
  const close = useRef(onRequestClose);
  useLayoutEffect(() => {
    close.current = onRequestClose;
  });
  useEffect(() => openFrame(id, () => close.current?.()), [id]);
  return <ModalView {...view} isRtl={isRtl} onRequestClose={onRequestClose} />;
}
